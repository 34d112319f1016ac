/** Small songs without a sound, with tags as programs of all times wrote them; for tests. */

type Texts = Readonly<Record<string, Buffer>>;

const uint32 = (value: number) => Buffer.from([24, 16, 8, 0].map((shift) => value >>> shift));
const littleUint32 = (value: number) => uint32(value).reverse();

/** A second of it. */
const mp3 = Buffer.concat(
  Array.from({ length: 40 }, () => [Buffer.from('fffb9000', 'hex'), Buffer.alloc(413)]).flat(),
);

/** Tags before the sound; the encoding is 0 for Latin-1, 1 for UTF-16 and 3 for UTF-8. */
export function mp3With(encoding: 0 | 1 | 3, texts: Texts): Buffer {
  const frames = Object.entries(texts).map(([id, text]) =>
    Buffer.concat([Buffer.from(id), uint32(text.length + 1), Buffer.from([0, 0, encoding]), text]),
  );
  const size = frames.reduce((sum, { length }) => sum + length, 0);
  const head = Buffer.from([3, 0, 0, ...[21, 14, 7, 0].map((shift) => (size >> shift) & 0x7f)]);
  return Buffer.concat([Buffer.from('ID3'), head, ...frames, mp3]);
}

/** Tags behind the sound: 30 bytes for each text. */
export function oldMp3With(...texts: readonly Buffer[]): Buffer {
  const tag = Buffer.alloc(128);
  tag.write('TAG');
  for (const [index, text] of texts.entries()) text.copy(tag, 3 + 30 * index, 0, 30);
  return Buffer.concat([mp3, tag]);
}

export function flacWith(texts: Texts): Buffer {
  // One second in 16 bits, 44.1 kHz.
  const format = Buffer.from('100010000000000000000ac440f00000ac44', 'hex');
  const comments = Object.entries(texts).map(([key, text]) =>
    Buffer.concat([Buffer.from(`${key}=`), text]),
  );
  const body = Buffer.concat([
    littleUint32(0),
    littleUint32(comments.length),
    ...comments.flatMap((comment) => [littleUint32(comment.length), comment]),
  ]);
  return Buffer.concat([
    Buffer.from('fLaC'),
    uint32(34),
    format,
    Buffer.alloc(34 - format.length),
    uint32(0x84000000 + body.length),
    body,
    Buffer.alloc(1000),
  ]);
}

export function aiffWith(texts: Texts): Buffer {
  const piece = (id: string, body: Buffer) =>
    Buffer.concat([Buffer.from(id), uint32(body.length), body, Buffer.alloc(body.length % 2)]);
  // A tenth of a second in 16 bits, 44.1 kHz.
  const format = Buffer.from('00010000113a0010400eac44000000000000', 'hex');
  const body = Buffer.concat([
    Buffer.from('AIFF'),
    piece('COMM', format),
    ...Object.entries(texts).map(([id, text]) => piece(id, text)),
    piece('SSND', Buffer.alloc(8 + 2 * 0x113a)),
  ]);
  return Buffer.concat([Buffer.from('FORM'), uint32(body.length), body]);
}
