/** A line of the probe's report: a heading, or a key with its value. */
interface ReportLine {
  readonly heading: string | null;
  readonly key: string;
  readonly value: string;
}

export function readMediaReport(text: string): ReportLine[] {
  const lines = text.split(/\r\n?|\n/).map((line) => line.trim());
  return lines.filter(Boolean).map((line) => {
    const colon = line.indexOf(':');
    if (colon < 1) return { heading: line, key: '', value: '' };
    return { heading: null, key: line.slice(0, colon).trim(), value: line.slice(colon + 1).trim() };
  });
}

/** The first value under one of these keys, which are written in small letters. */
export function valueIn(report: string, ...keys: string[]): string | undefined {
  return readMediaReport(report).find(({ key, value }) => value && keys.includes(key.toLowerCase()))
    ?.value;
}

/** Format, bit rate and sampling rate, as far as they are known. */
export function summaryOf(report: string): string {
  return [
    valueIn(report, 'format'),
    valueIn(report, 'overall bit rate', 'bit rate'),
    valueIn(report, 'sampling rate'),
  ]
    .filter(Boolean)
    .join(' | ');
}
