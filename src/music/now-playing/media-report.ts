/** A line of the probe's report: a heading, or a key with its value. */
export interface ReportLine {
  readonly heading: string | null;
  readonly key: string;
  readonly value: string;
}

export function readReport(text: string): ReportLine[] {
  const lines = text.split(/\r\n?|\n/).map((line) => line.trim());
  return lines.filter(Boolean).map((line) => {
    const colon = line.indexOf(':');
    if (colon < 1) return { heading: line, key: '', value: '' };
    return { heading: null, key: line.slice(0, colon).trim(), value: line.slice(colon + 1).trim() };
  });
}

/** Format, bit rate and sampling rate, as far as they are known. */
export function summaryOf(text: string): string {
  const lines = readReport(text);
  const first = (...keys: string[]) =>
    lines.find(({ key, value }) => value && keys.includes(key.toLowerCase()))?.value;
  return [first('format'), first('overall bit rate', 'bit rate'), first('sampling rate')]
    .filter(Boolean)
    .join(' | ');
}
