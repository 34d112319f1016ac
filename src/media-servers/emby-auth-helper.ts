import { CryptoUtils } from '../base/crypto-utils';
import { errorText } from '../base/mask-secrets';
import type { EmbyConnectionEntity } from '../database/connections/emby-connection-entity';
import type { Device } from '../host/host';
import { baseAddress, MediaServerCompat, type ServerAddress } from './media-server-compat';

/** A server, and who asks there; nobody before the login. */
type Visitor = ServerAddress & Partial<Pick<EmbyConnectionEntity, 'userId' | 'accessToken'>>;

interface Phone {
  readonly name: string;
  /** Made once for each installation. */
  readonly id: string;
  readonly appVersion: string;
}

/** The header by which servers know the app, the phone and the user. */
export class EmbyAuthHelper {
  readonly #headers = new Map<string, string>();
  #phone: Promise<Phone> | null = null;

  constructor(private readonly device: Pick<Device, 'info' | 'package'>) {}

  async generateAuthHeader(visitor: Visitor): Promise<string> {
    const key = keyOf(visitor);
    const known = this.#headers.get(key);
    if (known) return known;
    this.#phone ??= readPhone(this.device);
    const header = writeHeader(visitor, await this.#phone);
    this.#headers.set(key, header);
    return header;
  }

  /** For pictures, which cannot wait; null before the first request to this server. */
  getCachedAuthHeader(visitor: Visitor): string | null {
    return this.#headers.get(keyOf(visitor)) ?? null;
  }
}

function keyOf(visitor: Visitor): string {
  const { authScheme } = MediaServerCompat.fromConnection(visitor);
  return [authScheme, baseAddress(visitor), visitor.userId, visitor.accessToken].join('|');
}

async function readPhone(device: Pick<Device, 'info' | 'package'>): Promise<Phone> {
  const info = await device.info().catch((error) => {
    console.warn(`获取设备信息失败: ${errorText(error)}`);
    return null;
  });
  const app = await device.package().catch((error) => {
    console.warn(`获取应用版本失败: ${errorText(error)}`);
    return null;
  });
  return {
    name: info?.model || 'Velmora App',
    id: info?.id || 'velmora-device-id',
    appVersion: app?.version || '1.0.0.0',
  };
}

function writeHeader(visitor: Visitor, phone: Phone): string {
  const { authScheme, isJellyfin } = MediaServerCompat.fromConnection(visitor);
  const parts: [name: string, value: string | null | undefined][] = [
    ['UserId', visitor.userId],
    ['Client', 'Android'],
    ['Device', headerValue(phone.name, isJellyfin)],
    // Each new login ends that of the same device and user, also one by another address.
    ['DeviceId', CryptoUtils.md5String(`${phone.id}|${baseAddress(visitor)}`)],
    ['Version', headerValue(phone.appVersion, isJellyfin)],
    ['Token', visitor.accessToken],
  ];
  const given = parts.filter(([, value]) => value !== null && value !== undefined);
  return `${authScheme} ${given.map(([name, value]) => `${name}="${value}"`).join(', ')}`;
}

/** People name their phones as they like. Jellyfin decodes what others would take for a separator. */
function headerValue(text: string, isDecoded: boolean): string {
  if (isDecoded) return text.replace(/[^\w .~()-]+/g, encodeURIComponent);
  const plain = text.replace(/[^\x20-\x7e]|["\\,]/g, ' ').replace(/ +/g, ' ');
  return plain.trim() || 'Velmora App';
}
