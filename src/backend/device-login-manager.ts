/*
 * Reports this phone to the backend as a logged-in device and asks whether it has since been
 * removed from the account. Both requests identify the phone by one key, taken from the host's
 * device id or, where that is empty, from a random key kept in the preferences. Key and name are
 * held as promises, so callers arriving together share one lookup. A failure in either request is
 * logged and not thrown.
 */
import { errorText } from '../base/mask-secrets';
import { host } from '../host/current';
import type { VelmoraApiService } from './velmora-api-service';

const KEY_PREFERENCE = 'device_login_device_key';
const KEY_LENGTH = 32;

/** This phone as one of the devices on which the account is logged in. */
export class DeviceLoginManager {
  #key: Promise<string> | null = null;
  #name: Promise<string> | null = null;

  constructor(
    private readonly api: Pick<VelmoraApiService, 'reportDeviceLogin' | 'deviceLoginDetail'>,
  ) {}

  /** The same for every caller, and after every start. */
  currentDeviceKey(): Promise<string> {
    this.#key ??= findKey().catch((error) => {
      // Forgets a failed lookup so that the next call tries again; otherwise every later caller
      // would get the same rejected promise.
      this.#key = null;
      throw error;
    });
    return this.#key;
  }

  currentDeviceName(): Promise<string> {
    this.#name ??= deviceValue('model', 'currentDeviceName').then((model) => model || '本机');
    return this.#name;
  }

  async reportDeviceLogin(): Promise<void> {
    try {
      const deviceKey = await this.currentDeviceKey();
      const deviceName = await this.currentDeviceName();
      const report = { deviceKey, deviceName, deviceType: 'phone' };
      const { data } = await this.api.reportDeviceLogin(report);
      console.info(`reportDeviceLogin code=${data.code}`);
    } catch (error) {
      console.error(`reportDeviceLogin failed: ${errorText(error)}`);
    }
  }

  /** A backend that cannot be reached never logs a user out. */
  async isCurrentDeviceRemoved(): Promise<boolean> {
    try {
      const deviceKey = await this.currentDeviceKey();
      const { data } = await this.api.deviceLoginDetail({ deviceKey });
      // Needs both code 200 and `deleteFlag` 1; an answer with another code or without data counts
      // as not removed.
      return data.code === 200 && data.data?.deleteFlag === 1;
    } catch (error) {
      console.error(`isCurrentDeviceRemoved failed: ${errorText(error)}`);
      return false;
    }
  }
}

async function findKey(): Promise<string> {
  const id = (await deviceValue('id', 'currentDeviceKey')) || (await storedKey());
  // Cuts a longer id to 32 characters and leaves a shorter one as it is.
  return id.slice(0, KEY_LENGTH);
}

async function storedKey(): Promise<string> {
  const { preferences } = host();
  const stored = await preferences.get<string>(KEY_PREFERENCE);
  if (stored) return stored;
  const key = randomKey();
  // Waits for the write, so a key that could not be stored is not handed out.
  await preferences.set(KEY_PREFERENCE, key);
  return key;
}

function randomKey(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(KEY_LENGTH / 2));
  // Two digits for each of the 16 bytes make 32 characters; without the padding, byte 10 would
  // give `a` instead of `0a`.
  return [...bytes].map((byte) => byte.toString(16).padStart(2, '0')).join('');
}

/**
 * A missing value and a failed query both give an empty string, which lets callers choose their
 * fallback with `||`.
 */
async function deviceValue(name: 'id' | 'model', caller: string): Promise<string> {
  try {
    return (await host().device.info())[name] ?? '';
  } catch (error) {
    console.error(`${caller} deviceInfo failed: ${errorText(error)}`);
    return '';
  }
}
