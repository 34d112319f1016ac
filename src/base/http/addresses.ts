import type { AxiosRequestConfig } from 'axios';

export type QueryValue = string | number | bigint | boolean;
export type Query = Readonly<Record<string, QueryValue | null | undefined>>;

/** Query text in the order of the keys; null and undefined are left out, empty texts are not. */
export function queryText(query: Query): string {
  return Object.entries(query)
    .filter(([, value]) => value !== null && value !== undefined)
    .map(([key, value]) => `${encodeURIComponent(key)}=${encodeURIComponent(String(value))}`)
    .join('&');
}

/**
 * The address that a service's paths are joined to: its own one when that is absolute, else its own
 * one seen from the client's, else the client's. Never ends in a slash, because paths begin with one.
 */
export function combineBaseUrls(clientAddress: string, serviceAddress?: string | null): string {
  const own = serviceAddress?.trim();
  if (!own) return clientAddress;
  const combined = URL.canParse(own) ? new URL(own) : new URL(own, clientAddress);
  return combined.href.replace(/\/$/, '');
}

/** The whole address of a request, its query included. (The package's own function copies all settings.) */
export function fullAddress({ url = '', params, paramsSerializer }: AxiosRequestConfig): string {
  const write = typeof paramsSerializer === 'object' ? paramsSerializer.serialize : undefined;
  const query = params ? (write ?? queryText)(params) : '';
  if (query === '') return url;
  return `${url}${url.includes('?') ? '&' : '?'}${query}`;
}
