/*
 * Gives tests a backend without the app around it: settings, a token store in memory, HTTP through
 * `fetch`, and an account that is already logged in. `loggedIn` reads settings and sends a
 * request, so a test must have set its host before calling it.
 */
import type { HttpRequest } from '../host/host';
import { newOneKeyLoginRequestBody } from './account-records';
import { createBackend } from './backend';
import type { AccountTokenStore } from './backend-interceptor';

/**
 * The signing test compares headers with fixed results, so another app key or credential here
 * breaks it.
 */
export const testSettings = {
  accountApiAddress: 'https://account.test',
  mediaApiAddress: 'https://media.test',
  logServerAddress: 'https://logs.test',
  accountAppKey: '57190824',
  accountSigningKey: '8c1f5e7a0b3d9f2e6a4c8b1d7e0f3a5c',
  backendCredential: 'YmFja2VuZA==',
  scanLoginCredential: 'c2Nhbg==',
  scanCodeClientSecret: 'some_secretword',
  tenantId: '7438160925317648052',
  signSalt: 'e9a7c3b1f5d8e2a0c6b4f9d1e7a3c5b8',
  logAppKey: '0123456789abcdef0123456789abcdef',
};

/** Keeps the account token in memory, where the database keeps it in the app. */
export class MemoryTokens implements AccountTokenStore {
  /**
   * `row` is public so that tests can swap the token while a request is under way, or spoil it.
   */
  constructor(public row: { accessToken: string; refreshToken: string } | null = null) {}

  async getToken() {
    return this.row;
  }
  /**
   * The third argument, the lifetime, is dropped: in tests a token expires only when a server says
   * so.
   */
  async saveToken(accessToken: string, refreshToken: string) {
    this.row = { accessToken, refreshToken };
  }
  async deleteToken() {
    this.row = null;
  }
}

/** The way of a test's host to the stand-in servers. */
export async function fetched({ followRedirects = true, ...request }: HttpRequest) {
  const { method, url, headers, signal } = request;
  const body = request.body as BodyInit | null;
  // With `manual` the caller gets the redirect itself as the answer.
  const redirect = followRedirects ? 'follow' : 'manual';
  const response = await fetch(url, { method, headers, body, redirect, signal });
  const { status, statusText } = response;
  return {
    status,
    statusText,
    headers: Object.fromEntries(response.headers),
    body: new Uint8Array(await response.arrayBuffer()),
  };
}

/** The backend's clients with the account of this phone number. */
export async function loggedIn(phone: string) {
  const tokens = new MemoryTokens();
  const backend = createBackend(tokens);
  const login = newOneKeyLoginRequestBody(`one-click-${phone}`);
  const { data } = await backend.userApi.oneClickLogin(login);
  // Later requests read their token from this store, so it is filled before the clients are handed
  // out. A login without a token fails the test here.
  await tokens.saveToken(data.data!.accessToken!, data.data!.refreshToken!);
  return { tokens, ...backend };
}
