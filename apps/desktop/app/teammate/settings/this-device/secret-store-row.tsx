// This device can't use the operating system's store for secrets, and keeps them in a file.
import { type ReactNode, useEffect, useState } from 'react';
import type { SecretStore } from '#shared/shell/summon-bridge.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import { errText } from '../../../core/service/network-error.ts';
import type { StepContext } from '../stack/step-context.ts';
import { SettingRow } from '../you/setting-row.tsx';

type State = Awaited<ReturnType<SecretStore['state']>>;

export function SecretStoreRow({ ctx: { t } }: { ctx: StepContext }): ReactNode {
  // Undefined where the shell offers no such store; the effect then asks nothing.
  const store = window.lxTeammateSummon?.secrets;
  const [state, setState] = useState<State | null>(null);
  const [isWorking, setWorking] = useState(false);
  // The flag keeps a late answer from being set once the row has gone or the store has changed.
  useEffect(() => {
    let isShown = true;
    store?.state().then(
      (now) => isShown && setState(now),
      (error) => log.warn('[secret-store] state not read', { message: reason(error) }),
    );
    return () => {
      isShown = false;
    };
  }, [store]);
  // Silent until the state is read, and also when reading it fails: the row speaks only once it is
  // known that the secrets are in a file. It stands after the hooks, which must run on every
  // render.
  if (!store || !state?.inFile) return null;
  const retry = async (): Promise<void> => {
    setWorking(true);
    try {
      // The program starts anew: until then, the button stays busy.
      await store.retry();
    } catch (error) {
      log.warn('[secret-store] restart failed', { message: reason(error) });
      // Only a failure frees the button, so that the person can try again.
      setWorking(false);
    }
  };
  return (
    <SettingRow
      title={t(state.canRetry ? 'teammate.app.notice.fileSecretsMac' : 'teammate.app.notice.fileSecrets')}
      control={
        state.canRetry && (
          <Button look="outline" busy={isWorking} testId="secret-store-retry" onClick={retry}>
            {t('teammate.app.notice.fileSecretsRetry')}
          </Button>
        )
      }
    />
  );
}

/**
 * At most 80 characters of the message are logged.
 */
function reason(error: unknown): string {
  return errText(error, 'no reason given').slice(0, 80);
}

/**
 * Declared last, but set when the module loads, before any effect or click can use it.
 */
const log = createLogger('teammate');
