/** Subtitles as a browser reads them; null for pictures and anything else that is no text. */
export function toWebVtt(text: string, format: string): string | null {
  const plain = text.replace(/^\ufeff/, '').replace(/\r\n?/g, '\n');
  if (format === 'vtt') return plain;
  if (format === 'srt') return `WEBVTT\n\n${plain.replace(/(\d\d:\d\d:\d\d),(\d{3})/g, '$1.$2')}`;
  if (format === 'ass' || format === 'ssa') return `WEBVTT\n\n${dialogueOf(plain)}`;
  return null;
}

/** Of drawn subtitles only the words: a line has its times first and its text after nine commas. */
function dialogueOf(text: string): string {
  return [...text.matchAll(/^Dialogue:(.*)$/gm)]
    .map(([, line = '']) => {
      const fields = line.split(',');
      const words = fields
        .slice(9)
        .join(',')
        .replace(/\{[^}]*\}/g, '')
        .replace(/\\N/gi, '\n');
      return `${time(fields[1])} --> ${time(fields[2])}\n${words}`;
    })
    .join('\n\n');
}

/** "0:01:02.30" is "00:01:02.300". */
function time(text = ''): string {
  return `${text.trim().padStart(10, '0')}0`;
}
