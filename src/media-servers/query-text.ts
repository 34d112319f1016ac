import type { Query } from '../base/http/addresses';

/** As media servers want it: a blank is "+", "~" stays, and a key without a value stands alone. */
export function serverQueryText(query: Query): string {
  return Object.entries(query)
    .map(([key, value]) => {
      const text = encode(String(value ?? ''));
      return text === '' ? encode(key) : `${encode(key)}=${text}`;
    })
    .join('&');
}

function encode(text: string): string {
  return encodeURIComponent(text)
    .replace(/[!'()*]/g, (sign) => `%${sign.charCodeAt(0).toString(16).toUpperCase()}`)
    .replaceAll('%20', '+');
}
