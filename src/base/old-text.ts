/**
 * Old Chinese programs wrote GBK and did not say so. Who reads it takes each byte for a letter of its
 * own (Latin-1), and 归来 becomes "¹éÀ´". Nothing is lost by that: the letters still tell the bytes.
 */

const unicode = new TextDecoder('utf-8', { fatal: true });
const chinese = new TextDecoder('gb18030');

/** The text of a file that does not name its encoding. */
export function decodeText(bytes: Uint8Array): string {
  const [first, second] = bytes;
  if (first === 0xff && second === 0xfe) return new TextDecoder('utf-16le').decode(bytes);
  if (first === 0xfe && second === 0xff) return new TextDecoder('utf-16be').decode(bytes);
  const read = new TextDecoder().decode(bytes);
  if (!read.includes('\uFFFD') || isMostlyWhole(read)) return read;
  const letters = Array.from(bytes, (byte) => String.fromCharCode(byte)).join('');
  return isChinese(letters) ? chinese.decode(bytes) : western(letters);
}

/** A few broken signs do not make another encoding. */
function isMostlyWhole(read: string): boolean {
  const count = (signs: RegExp) => read.match(signs)?.length ?? 0;
  return count(/\uFFFD/g) * 2 < count(/[\x80-\uffff]/g);
}

/**
 * What a text says whose bytes may have been taken for letters; any other stays as it is. What the
 * same hand has written beside it helps where it is short.
 */
export function readOldText(text: string, beside = ''): string {
  if (!/[\x80-\xff]/.test(text) || /[\u0100-\uffff]/.test(text)) return text;
  const isFromChina = isGbk(text) || isGbk(`${text}\n${beside}`);
  const read = decodeUnicode(bytesOf(text));
  // Two bytes of GBK may happen to make a letter of UTF-8, but hardly three of them a Chinese sign.
  if (read !== null && (!isFromChina || /[\u0800-\uffff]/.test(read))) return read;
  // A foreign name among Chinese ones keeps its accents.
  if (!isFromChina || !/[\x81-\xfe][\x80-\xfe]/.test(text)) return western(text);
  // Old tags have room for 30 bytes, which may end within a sign.
  return chinese.decode(bytesOf(text)).replace(/\uFFFD$/, '');
}

/** It holds signs that no text has: something else was read, or was lost in reading. */
export function isGarbled(text: string): boolean {
  return /[^\P{Cc}\t\n\r]|\uFFFD/u.test(text);
}

/** What was read as Unicode already tells nothing here. */
function bytesOf(letters: string): Uint8Array {
  return Uint8Array.from(letters.replace(/[\u0100-\uffff]/g, ' '), (one) => one.charCodeAt(0));
}

function decodeUnicode(bytes: Uint8Array): string | null {
  try {
    return unicode.decode(bytes);
  } catch {
    return null;
  }
}

/** Programs for Windows have quotation marks and dashes where Latin-1 has nothing. */
const MARKS = '€\x81‚ƒ„…†‡ˆ‰Š‹Œ\x8dŽ\x8f\x90‘’“”•–—˜™š›œ\x9džŸ';

function western(letters: string): string {
  return letters.replace(/[\x80-\x9f]/g, (mark) => MARKS[mark.charCodeAt(0) - 0x80]!);
}

function isGbk(letters: string): boolean {
  return isChinese(letters) && decodeUnicode(bytesOf(letters)) === null;
}

/** A sign of GBK as two letters. */
const SIGN = '[\\x81-\\xfe][\\x40-\\x7e\\x80-\\xfe]';
const LETTER = '[A-Za-z\\x80-\\xff]';
const rowOfSigns = new RegExp(`(?:${SIGN}){2,}|(?<!${LETTER})${SIGN}(?!${LETTER})`, 'g');
/** Western words have these, too, alone or among plain letters: Öö, JÄÄÄÄR. */
const doubledVowel = /^([äåæéõöøü])\1$/i;
/** Several signs, and no plain letter beside them. */
const wordOfSigns = new RegExp(`(?<!${LETTER})[\\x80-\\xff]{4,}(?!${LETTER})`);

/**
 * Chinese comes in words of its own, whose signs mostly have two bytes beyond ASCII. Western letters
 * of that kind stand among others, alone or in twos: Björk, Sigur Rós, "Góðan daginn".
 */
function isChinese(letters: string): boolean {
  const signs = (letters.match(rowOfSigns) ?? []).flatMap((row) => row.match(/../g) ?? []);
  // Without the rare ones: there lie the small letters of Western and Russian texts.
  const usual = signs.filter((sign) => /^(?:[\x81-\xd7][\x80-\xfe]|.[\x80-\xa0])$/.test(sign));
  const beyond = letters.match(/[\x80-\xff]/g)?.length ?? 0;
  if (usual.length < 2 || usual.length * 4 <= beyond) return false;
  return usual.some((sign) => !doubledVowel.test(sign)) || wordOfSigns.test(letters);
}
