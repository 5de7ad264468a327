// Opens a file that came: in the page where it can show it, otherwise in the computer's own viewer.
import { errCode } from '#shared/crypto/err-code.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import { openFailureWords } from '../../../summon/answers/open-failure.ts';
import type { PreviewEntry } from '../../previews/draw-preview.ts';
import type { ThreadEnv } from '../../thread-env.ts';

const log = createLogger('teammate');

type Env = Pick<ThreadEnv, 'host' | 't' | 'say'>;

/** Null where there is no way to look at it. `setPeek` is handed what was pressed. */
export function useLook(
  env: Env,
  file: ReceivedFile | null,
  entry: PreviewEntry | null,
  setPeek: (origin: Element) => void,
): ((origin: Element) => void) | null {
  if (file && entry && entry.kind !== 'os') return setPeek;
  return systemViewer(env, file);
}

/** Without a face, too, a file on the disk has its program. Null for one that isn't there. */
export function systemViewer({ host, t, say }: Env, file: ReceivedFile | null): (() => void) | null {
  if (!host.viewReceived || !file?.savedPath) return null;
  return () => {
    host.viewReceived!(file).catch((error: unknown) => {
      log.warn('[teammate-view] received file not shown', {
        delivery: file.deliveryId.slice(0, 8),
        code: errCode(error),
      });
      say(openFailureWords(error, t, file.name, t('teammate.requests.viewFailed')));
    });
  };
}
