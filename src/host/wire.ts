import { HostError, Real } from './host';

/** What travels as JSON text over the "/channels" socket; `docs/host.md` describes each message. */
export type Message =
  | { type: 'hello'; settings: Record<string, string> }
  | { type: 'call'; id: number; channel: string; method: string; args: unknown }
  | { type: 'answer'; id: number; result?: unknown; error?: WireError }
  | { type: 'listen' | 'unlisten'; channel: string }
  | { type: 'event'; channel: string; event?: unknown; error?: WireError };

export interface WireError {
  code: string;
  message: string;
  details: unknown;
}

/**
 * JSON that keeps the two kinds of number apart: `Real` is written with a point (2.0), a bigint as
 * an integer of any length. JSON.stringify alone writes 2.0 as 2, and the other side reads a Long.
 */
export function encode(message: unknown): string {
  const numbers: string[] = [];
  let mark = '';
  const text = JSON.stringify(message, (_key, value) => {
    if (!(value instanceof Real) && typeof value !== 'bigint') return value;
    mark ||= `#${crypto.randomUUID()}#`;
    numbers.push(typeof value === 'bigint' ? String(value) : writeReal(value.value));
    return mark;
  });
  return mark ? text.replaceAll(`"${mark}"`, () => numbers.shift() ?? 'null') : text;
}

function writeReal(value: number): string {
  if (!Number.isFinite(value)) return 'null';
  const text = String(value);
  return /[.e]/.test(text) ? text : `${text}.0`;
}

export function toWireError(error: unknown): WireError {
  if (error instanceof HostError) {
    return { code: error.code, message: error.message, details: error.details };
  }
  const message = error instanceof Error ? error.message : String(error);
  return { code: 'error', message, details: null };
}

export function fromWireError(error: WireError): HostError {
  return new HostError(error.code, error.message, error.details);
}
