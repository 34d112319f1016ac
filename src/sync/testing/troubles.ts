import type { Fault } from '../../../standins/frame/faults';
import { HostError } from '../../host/host';
import type { ShareHost } from '../../sources/testing/share-host';
import type { Phone, Phones } from './phones';
import type { Shelves } from './shelves';
import type { UnderWay } from './under-way';

interface World {
  readonly phones: Phones;
  readonly underWay: UnderWay;
  readonly shelves: Shelves;
  /** The server at home, as each phone sees it. */
  readonly nas: readonly ShareHost[];
  /** The phone that the user holds. */
  readonly used: Phone;
}

export interface Trouble {
  /** What the user says now may not reach his other phones before this one is opened again. */
  readonly isOfBackend: boolean;
  /** What seems to have failed may have been done. */
  readonly leavesDoubt?: true;
  begin(world: World): Promise<void>;
  end(world: World): Promise<void>;
}

/** Who the user is can always be asked: without that, the app does not let him in. */
const BACKEND = ['/mediaplay/media/', '/mediaplay/user/add', '/mediaplay/user/delete'];
const DRIVES = ['pan115ApiAddress', 'baiduApiAddress'];

const ofBackend = (fault: Omit<Fault, 'path'>): Trouble => ({
  isOfBackend: true,
  async begin({ phones, underWay }) {
    const control = phones.control('mediaApiAddress');
    for (const path of BACKEND) await control.setFault({ ...fault, path: `${path}*` });
    if (fault.noAnswer) underWay.silent = BACKEND;
  },
  async end({ phones, underWay }) {
    underWay.silent = [];
    await phones.control('mediaApiAddress').clearFaults();
  },
});

/** When the app asks so many times. */
const killedAt = (request: number): Trouble => ({
  isOfBackend: true,
  leavesDoubt: true,
  async begin({ underWay, used }) {
    let asked = 0;
    underWay.whenAsked = () => {
      if (++asked === request) used.session.close();
    };
  },
  async end({ underWay }) {
    underWay.whenAsked = null;
  },
});

/** What is wrong while the user does something, by its name in reports. */
export const troubles: Readonly<Record<string, Trouble>> = {
  'the backend refuses': ofBackend({
    body: { code: 500, success: false, msg: '系统繁忙', data: null },
  }),
  'the backend is cut off': ofBackend({ cut: true }),
  'the backend is silent': ofBackend({ noAnswer: true }),
  'the answers of the backend are lost': { ...ofBackend({ cutAfter: 1 }), leavesDoubt: true },
  'the app is killed': killedAt(1),
  'the app is killed a moment later': killedAt(4),
  'the backend takes no reports': {
    isOfBackend: false,
    async begin({ phones }) {
      const control = phones.control('mediaApiAddress');
      const body = { code: 500, success: false, msg: '系统繁忙', data: null };
      await control.setFault({ path: '/mediaplay/media/reportScraperResults*', body });
    },
    async end({ phones }) {
      await phones.control('mediaApiAddress').clearFaults();
    },
  },
  'the drives are cut off': {
    isOfBackend: false,
    async begin({ phones }) {
      for (const drive of DRIVES) await phones.control(drive).setFault({ path: '/*', cut: true });
    },
    async end({ phones }) {
      for (const drive of DRIVES) await phones.control(drive).clearFaults();
    },
  },
  'the share is away': {
    isOfBackend: false,
    async begin({ nas }) {
      for (const server of nas) server.failure = new HostError('unreachable', 'no route');
    },
    async end({ nas }) {
      for (const server of nas) server.failure = null;
    },
  },
  'a disk of the share is away': {
    isOfBackend: false,
    begin: async ({ shelves }) => shelves.unmount(),
    end: async ({ shelves }) => shelves.mount(),
  },
};
