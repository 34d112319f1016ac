import { parse, stringify } from 'lossless-json';

/**
 * Only such digits can be a number that `JSON.parse` would round. Those of a text, such as the tag of a
 * picture, follow a quotation mark or a letter.
 */
const LONG_NUMBER = /(?:^|[[:,\s])-?\d{16}/;

/** Reads JSON without changing a digit: whole numbers above 2^53 come out as `bigint`. */
export function parseJson(text: string): unknown {
  if (!LONG_NUMBER.test(text)) return JSON.parse(text);
  return parse(text, null, {
    parseNumber: readNumber,
    onDuplicateKey: ({ newValue }) => newValue,
  });
}

function readNumber(digits: string): number | bigint {
  const number = Number(digits);
  return /^-?\d+$/.test(digits) && !Number.isSafeInteger(number) ? BigInt(digits) : number;
}

/** JSON text of a value in which `bigint`s may stand. */
export function toJsonText(value: unknown): string {
  return stringify(value) ?? 'null';
}

export function isJsonObject(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
