/**
 * For the thread of a probe. Old Chinese programs wrote GBK where Unicode belongs, and parsers would
 * put a question mark in the place of each such byte. Here it becomes a letter of its own (Latin-1),
 * from which the app still reads the Chinese.
 */
const unicode = new TextDecoder('utf-8', { fatal: true });

globalThis.TextDecoder = class extends TextDecoder {
  override decode(...[input, options]: Parameters<TextDecoder['decode']>): string {
    if (this.encoding !== 'utf-8' || !input || options?.stream) return super.decode(input, options);
    try {
      return unicode.decode(input);
    } catch {
      const bytes = ArrayBuffer.isView(input)
        ? Buffer.from(input.buffer, input.byteOffset, input.byteLength)
        : Buffer.from(input);
      return bytes.toString('latin1');
    }
  }
};
