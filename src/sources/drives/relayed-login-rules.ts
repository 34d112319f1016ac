import { AppUserIdManager } from '../../app/app-user-id-manager';
import type { VelmoraApiService } from '../../backend/velmora-api-service';
import type { TokenRules } from '../../base/http/token-renewal';
import { errorText } from '../../base/mask-secrets';
import type { DatabaseRepository } from '../../database/database-repository';
import type { DriveLogin } from '../../database/logins/token-operations';
import { logcatd } from '../../host/log';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { SourceError } from '../source-driver';
import { fetchDriveToken, type RelayedDrive } from './fetch-drive-token';
import type { SignInAgain } from './sign-in-again';

interface RelayedLogin extends Pick<TokenRules<DriveLogin>, 'sign' | 'isExpired'> {
  readonly type: RelayedDrive;
  readonly signIn: SignInAgain;
  readonly texts: {
    readonly unknownAccount: string;
    readonly refused: string;
    /** The backend's message follows. */
    readonly noAnswer: string;
    /** The reason follows. */
    readonly failed: string;
  };
  /** A login that is refused is forgotten at once, also when it is the backend that refuses it. */
  readonly forgetsRefused?: true;
}

interface Services {
  readonly repository: Pick<DatabaseRepository, 'driveLogin'>;
  readonly backend: Pick<VelmoraApiService, 'getAccountToken'>;
}

/**
 * A login that the backend renews. What cannot be renewed leads once to the sign-in page; a server
 * that is down ends no login.
 */
export function relayedLoginRules(
  { type, signIn, texts, forgetsRefused, sign, isExpired }: RelayedLogin,
  { repository, backend }: Services,
): TokenRules<DriveLogin> {
  const stored = repository.driveLogin(type);

  /** The login may still be good. */
  function tryLater(reason: string): never {
    dialogHost.showToast(reason, 'warning');
    throw new SourceError('unreachable', reason);
  }

  async function end(reason: string, isForgotten: boolean): Promise<false> {
    if (isForgotten) {
      await stored.delete();
      await AppUserIdManager.clearAppUserIdByType(type);
    }
    signIn.ask(reason);
    return false;
  }

  return {
    name: `${type}_token`,
    read: () => stored.get(),
    sign,
    isExpired: (answer) => !signIn.isOpen && isExpired(answer),
    log: logcatd,
    async renew(old) {
      const outcome = await fetchDriveToken(backend, type).catch((error) =>
        tryLater(texts.failed + errorText(error)),
      );
      if (outcome.type === 'unknown account') return end(texts.unknownAccount, true);
      if (outcome.type === 'refused') return end(texts.refused, forgetsRefused ?? false);
      if (outcome.type === 'no answer') {
        const reason = texts.noAnswer + outcome.text;
        const isDown = outcome.code === null || outcome.code >= 500;
        return forgetsRefused && !isDown ? end(reason, true) : tryLater(reason);
      }
      await stored.renew(old, outcome.token);
      return true;
    },
  };
}
