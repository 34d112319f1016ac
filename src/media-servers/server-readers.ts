import { isJsonObject } from '../base/json';
import { kindOf, list, type Reader, required, text, UnreadableError } from '../base/json-readers';

/**
 * Servers and their plug-ins send numbers as texts, ids as numbers and flags as 0 and 1. Such values
 * are read as what they mean, others count as absent; only lists and objects must be what they are.
 */

export const serverFlag: Reader<boolean | null> = (value) => {
  if (typeof value === 'number') return value !== 0;
  if (typeof value === 'string') return flagWords[value.toLowerCase()] ?? null;
  return typeof value === 'boolean' ? value : null;
};
const flagWords: Record<string, boolean> = { true: true, 1: true, false: false, 0: false };

/** The text of a date and time; others count as absent. */
export const isoDate: Reader<string | null> = (value) => {
  const isDate = typeof value === 'string' && /^\d{4}-\d\d-\d\d/.test(value);
  return isDate && !Number.isNaN(Date.parse(value)) ? value : null;
};

export const texts = list(required(text));

export const textMap: Reader<Record<string, string> | null> = (value) => {
  if (value === null || value === undefined) return null;
  if (!isJsonObject(value)) throw new UnreadableError(`object expected, got ${kindOf(value)}`);
  return Object.fromEntries(Object.entries(value).map(([key, one]) => [key, required(text)(one)]));
};
