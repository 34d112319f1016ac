import type { ReactElement } from 'react';
import { expect, vi } from 'vitest';
import { appRouter } from '../app/navigator';
import type { Route } from '../app/route';
import type { Belongings } from '../app/sessions';
import { createBackend } from '../backend/backend';
import { MemoryTokens, testSettings } from '../backend/backend-fixture';
import type { UserInfo } from '../backend/user-info';
import { setHost } from '../host/current';
import { MemoryHost } from '../host/memory-host';
import { hostQueries } from '../player/host-queries';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { type AccountServices, userOf } from './account-services';

interface Question {
  readonly content: string;
  readonly onConfirm: () => void;
  readonly onCancel?: () => void;
}

/** What a server answers: the envelope, or a number for an HTTP status that is a failure. */
export type Answers = Record<string, object | number>;

export const user = { code: 200, data: { userId: '7', userName: '13900001234', nickName: '小美' } };
export const login = {
  code: 200,
  data: { access_token: 'a1', refresh_token: 'r1', expires_in: 7200, phone: '13900001234' },
};

/** The account's pages over a host in memory, with the real clients of the backend. */
export class AccountFixture {
  /** Answers by the last part of the path; a test changes them as it goes. */
  answers: Answers = { getUserInfo: user, consumerUserDetailId: { code: 200, data: {} } };
  readonly tokens = new MemoryTokens();
  readonly host = new MemoryHost({
    settings: { ...testSettings, policyAddress: 'https://policy.test', wechatAppId: 'wx1' },
    http: ({ url }) => {
      const answer = this.answers[new URL(url).pathname.split('/').at(-1)!] ?? 404;
      const status = typeof answer === 'number' ? answer : 200;
      return { status, body: new TextEncoder().encode(JSON.stringify(answer)) };
    },
  });
  readonly services: AccountServices;
  /** What somebody else has on the phone. */
  loss: Belongings | null = null;
  /** Who is logged in. */
  user: UserInfo | null = null;

  constructor() {
    setHost(this.host);
    const backend = createBackend(this.tokens);
    this.services = {
      tokens: this.tokens,
      userOf,
      userApi: backend.userApi,
      mediaApi: backend.mediaApi,
      api: backend.apiRepository,
      devices: backend.deviceLogin,
      sessions: {
        lossThrough: async () => this.loss,
        begin: async (user, login) => {
          await login?.storeIn(this.tokens);
          this.user = user;
        },
        end: async () => {},
      },
      player: hostQueries({ host: this.host }),
    };
    appRouter.findPage = () => ({ createState: () => null, view: () => null });
    appRouter.entries = [];
    dialogHost.toasts = [];
    dialogHost.layers = [];
  }

  /** The page on top. */
  get route(): Route | undefined {
    return appRouter.top?.route;
  }

  /** What the dialog on top asks, and does when it is answered. */
  get question(): Question | undefined {
    return (dialogHost.layers.at(-1)?.view as ReactElement<Question> | undefined)?.props;
  }

  /** Taps a button of the question, and waits for whatever follows. */
  async answer(button: 'onConfirm' | 'onCancel'): Promise<void> {
    const { question } = this;
    dialogHost.dismiss();
    question?.[button]?.();
    await vi.waitFor(() => expect(dialogHost.layers).toEqual([]));
  }

  /** Takes the toast away and tells what it said. */
  takeToast(): string | null {
    const text = dialogHost.toast?.text ?? null;
    dialogHost.toasts = [];
    return text;
  }

  /** The bodies that were sent to paths with this end, as they travelled. */
  sent(end: string): unknown[] {
    return this.host.requests
      .filter(({ url }) => new URL(url).pathname.endsWith(end))
      .map(({ body }) => JSON.parse(String(body)));
  }
}
