/*
 * Builds the whole host: starts the server, hangs one part after another on it and returns the
 * controls that stand for the phone's user. The order follows from what parts hand on: shares,
 * device, probes and settings must exist before the parts that receive them. Parts with something
 * to end register that with the server, so closing it is enough.
 */
import { attachDatabase } from './database/attach-database';
import { type DeviceControls, serveDevice } from './device';
import { serveDownloads } from './downloads/downloads';
import { serveFiles } from './files';
import { serveLayerScript } from './layer-script';
import { serveLogFile } from './log-file';
import { serveMusic } from './music';
import { serveMediaProbe } from './player/media-probe';
import { servePlayer } from './player/player';
import { servePlayerSettings } from './player/player-settings';
import { Probes } from './player/probes';
import { servePreferences } from './preferences';
import { serveProxy } from './proxy';
import { serveRequests } from './requests';
import { serveSecrets } from './secrets';
import { type RunningServer, type ServerOptions, startServer } from './server';
import { Shares, serveShares } from './shares/shares';
import { serveUpgrade, type UpgradeControls } from './upgrade';
import { serveWebViews } from './web-views';
import { serveWindow, type WindowControls } from './window';

export interface RunningHost {
  server: RunningServer;
  /** What the user of a phone does outside the app; journeys use them. */
  device: DeviceControls;
  window: WindowControls;
  upgrade: UpgradeControls;
}

/** The app has started by then, in milliseconds. */
const CALM = 5000;

/** Starts the stand-in host with all its parts. A new part gets its line here. */
export async function startHost(options: ServerOptions): Promise<RunningHost> {
  const server = await startServer(options);
  attachDatabase(server);
  servePreferences(server);
  serveSecrets(server);
  serveFiles(server);
  serveRequests(server);
  serveDownloads(server);
  // One object for listing, proxy and player, so that they use the same rclone program and NFS
  // servers. `serveShares` registers its closing; the other two only borrow it.
  const shares = new Shares();
  serveShares(server, shares);
  serveProxy(server, shares);
  await serveLogFile(server);
  const device = serveDevice(server);
  const window = serveWindow(server);
  // Needs the device because a finished upgrade writes the new version into its package.
  const upgrade = serveUpgrade(server, device);
  serveLayerScript(server);
  serveWebViews(server);
  const probes = new Probes(server);
  // Waits so that preparing the probes does not compete with the start of the app.
  const preparing = setTimeout(() => probes.prepare(), CALM);
  server.onClose(() => {
    // A host closed within the first five seconds would otherwise still prepare probes after they
    // were closed.
    clearTimeout(preparing);
    return probes.close();
  });
  const settings = servePlayerSettings(server);
  servePlayer(server, { probes, settings, shares, isMetered: device.isMetered });
  serveMediaProbe(server, probes);
  serveMusic(server);
  return { server, device, window, upgrade };
}
