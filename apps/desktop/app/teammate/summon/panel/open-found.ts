// Opens found files, and shows them in their folders: those on a drive that is away once that is back.
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import type { ViewerRequest } from '#shared/shell/summon-bridge.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { openFailureWords } from '../answers/open-failure.ts';
import { type KeepPress, keepWhileAway } from '../drives/kept-presses.ts';
import type { ResultActs } from '../learning/result-acts.ts';
import { recipientsIn } from '../people/recipients.ts';
import type { SummonState } from '../session/use-summon.ts';
import { viewerRequest } from './preview/viewer-request.ts';

/**
 * Both take refs, not rows, and neither rejects when the host fails: the failure ends in a toast.
 */
export interface OpenFound {
  open(...refs: string[]): Promise<void>;
  reveal(ref: string): Promise<void>;
}

export interface OpenFoundOptions {
  host: TeammateHost;
  summon: SummonState;
  files: readonly FindRow[];
  acts: ResultActs;
  keepPress: KeepPress;
  onView?: ((request: ViewerRequest) => void) | undefined;
  /** It has been opened, by the person. */
  onOpened(row: FindRow | undefined): void;
  onClose(): void;
}

const log = createLogger('summon');

export function useOpenFound(options: OpenFoundOptions): OpenFound {
  const { host, summon, files, acts, keepPress, onView, onOpened, onClose } = options;
  const { t, locale } = useTranslation();
  return { open, reveal };

  async function open(...refs: string[]): Promise<void> {
    // One after another, and the first that isn't opened ends the run: of three files whose second
    // fails, the third isn't tried and the panel stays. With no refs the loop is skipped and the
    // panel closes.
    for (const ref of refs) if (!(await isOpened(ref))) return;
    onClose();
  }

  /** A viewer of the surrounding window leaves the panel open. */
  async function isOpened(ref: string): Promise<boolean> {
    const at = files.findIndex((row) => row.ref === ref);
    try {
      if (onView && at >= 0) {
        // Comes before the viewer is asked for, so a check that rejects ends in the toast and no
        // viewer gets the file.
        await host.mine?.check?.(ref);
        const from = document.querySelector(`[data-ref="${CSS.escape(ref)}"]`);
        const recipients = host.mine?.send ? recipientsIn({ t, locale }, summon.d) : [];
        onView(viewerRequest({ rows: files, index: at, recipients, from }, summon));
        // False although nothing failed: it keeps open() from closing the panel, and ends a run
        // over several refs here.
        return false;
      }
      await host.mine?.view(ref);
      acts.act('open', ref);
      // Undefined for a ref that isn't among the files, as at is -1 then.
      onOpened(files[at]);
      return true;
    } catch (error) {
      // Trying again goes through open, not isOpened, so that a later success closes the panel
      // too.
      notDone('view', ref, error, open);
      return false;
    }
  }

  async function reveal(ref: string): Promise<void> {
    try {
      await host.mine?.reveal?.(ref);
      acts.act('reveal', ref);
    } catch (error) {
      notDone('reveal', ref, error, reveal);
    }
  }

  function notDone(act: string, ref: string, error: unknown, again: (ref: string) => Promise<void>): void {
    log.warn('[summon] not opened', { act, err: errCode(error) });
    const row = files.find((one) => one.ref === ref);
    // The act repeats the call for this one file; other refs of the first call aren't part of it.
    const waits = keepWhileAway(error, row, { t, keepPress, act: () => void again(ref) });
    showToast(waits ?? openFailureWords(error, t, row?.name), { kind: 'error' });
  }
}
