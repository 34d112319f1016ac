import { type Reader, required, text } from '../base/json-readers';
import { errorText, maskSecrets } from '../base/mask-secrets';
import { logcatd, logcate } from '../host/log';
import { isHostAnswer, type PlayerServices, playerChannel } from './player-services';

/** Small services of the host that its player offers along with itself. */
export function hostQueries(services: Pick<PlayerServices, 'host'>) {
  const channel = playerChannel(services);

  /** Null instead of a failure, with a line in the log. */
  async function ask(method: string, args?: object): Promise<unknown> {
    try {
      return await channel.invoke(method, args);
    } catch (error) {
      logcatd(`${method} error: ${errorText(error)}`);
      return null;
    }
  }

  async function megabytes(method: string): Promise<number | null> {
    const answer = await ask(method);
    return typeof answer === 'number' ? answer : null;
  }

  /** Null when the host refuses, with an error in its log; any other failure is the caller's. */
  async function request<T>(method: string, read: Reader<T>, note = ''): Promise<T | null> {
    try {
      return read(await channel.invoke(method));
    } catch (error) {
      if (!isHostAnswer(error)) throw error;
      logcate(note + maskSecrets(error.message));
      return null;
    }
  }

  return {
    getFreeDiskSpaceMb: () => megabytes('getFreeDiskSpace'),
    getTotalDiskSpaceMb: () => megabytes('getTotalDiskSpace'),

    /** The host keeps the 115 drive's addresses for a while; this one no longer holds. */
    async remove115DownloadUrlCache(fileId: string): Promise<void> {
      await ask('remove115DownloadUrlCache', { fileId });
    },

    async getLibVersion(): Promise<string | null> {
      const answer = await ask('getLibVersion');
      return typeof answer === 'string' ? answer : null;
    },

    /** Where the host's log file lies. */
    getLogPath: () => request('getLogPath', required(text)),

    /**
     * What the phone's carrier gives for a login without a code. Null: nothing; "user_switch": the
     * user wants to log in otherwise.
     */
    startOneKeyLoginToken: () => request('start_onekey_login', text, 'startOneKeyLoginToken: '),

    /** The player also logs how picture and sound keep together. */
    async setAvsyncLog(): Promise<void> {
      try {
        await channel.invoke('setAvsyncLog', { avsyncLog: 1 });
      } catch (error) {
        if (!isHostAnswer(error)) throw error;
        logcate(`设置失败: ${maskSecrets(error.message)}`);
      }
    },
  };
}
