import { isJsonObject } from '../../src/base/json';

/** The app answers with texts of JSON; what is no object counts as an empty one. */
export function readText(value: unknown): Record<string, unknown> {
  const read: unknown = typeof value === 'string' && value ? JSON.parse(value) : null;
  return isJsonObject(read) ? read : {};
}

export function readTexts(value: unknown): Record<string, unknown>[] {
  return Array.isArray(value) ? value.map(readText) : [];
}
