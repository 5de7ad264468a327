// Found files on their way into a folder, and back.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { PlaceOrder, PlaceStatus } from '#shared/teammate/records/own-folders.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { useIsShown } from '../../../core/service/use-is-shown.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { sizeWords } from '../results/size-words.ts';
import { placeWords } from '../sending/send-words.ts';
import './placing.css';

export interface Placing {
  status: PlaceStatus | null;
  /** The person picks the folder. Undefined where files can't be placed. */
  place: ((op: PlaceOrder['op'], refs: string[]) => void) | undefined;
  /** Stops it, too. */
  undo(): void;
}

const OVER: readonly PlaceStatus['stage'][] = ['undoing', 'undone', 'refused'];
const UNDER_WAY: readonly PlaceStatus['stage'][] = ['checking', 'running', 'undoing'];
const log = createLogger('summon');

/** What has been said of the last order goes with the text that was there. */
export function usePlacing(host: Pick<TeammateHost, 'mine' | 'subscribe'>, text: string): Placing {
  const { mine } = host;
  const { t, locale } = useTranslation();
  const [status, setStatus] = useState<PlaceStatus | null>(null);
  const newest = useRef<PlaceStatus | null>(null);
  const isShown = useIsShown();
  /** The order that the line below the list is about. */
  const told = useRef<string | null>(null);
  told.current = status?.id ?? null;
  useEffect(
    () =>
      host.subscribe((event) => {
        if (event.type !== 'mine-place-status') return;
        newest.current = event.status;
        setStatus((now) => (now?.id === event.status.id ? event.status : now));
      }),
    [host],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: another text has nothing to do with it.
  useEffect(() => setStatus(null), [text]);

  async function place(op: PlaceOrder['op'], refs: string[]): Promise<void> {
    try {
      const taken = await mine!.place!({ op, refs });
      // A few files are there before the answer is.
      const { current } = newest;
      if (!taken) return;
      const now = current?.id === taken.id ? current : taken;
      told.current = now.id;
      setStatus(now);
      tellUnseen(host, now, {
        isSeen: () => isShown() && told.current === now.id,
        wordsOf: (last) => placeWords(t, locale, last, (bytes) => sizeWords(bytes, locale)),
      });
    } catch (error) {
      log.warn('[summon] not placed', { op, err: errCode(error) });
      showToast(t('teammate.mine.actionFailed'), { kind: 'error' });
    }
  }
  return {
    status,
    place: mine?.place && ((op, refs) => void place(op, refs)),
    undo: () => void (status && mine?.undo?.(status.id).catch(() => {})),
  };
}

interface UnseenPlacing {
  isSeen(): boolean;
  wordsOf(status: PlaceStatus): string;
}

/** Files that have come only in part while nobody shows their order any more are told in a notice. */
function tellUnseen(host: Pick<TeammateHost, 'subscribe'>, first: PlaceStatus, unseen: UnseenPlacing): void {
  const hear = (status: PlaceStatus): boolean => {
    if (status.id !== first.id || UNDER_WAY.includes(status.stage)) return false;
    const isWhole = ['done', 'stopped', 'undone'].includes(status.stage) && !status.failed;
    if (!isWhole && !unseen.isSeen()) showToast(unseen.wordsOf(status), { kind: 'error' });
    return true;
  };
  if (hear(first)) return;
  const off = host.subscribe((event) => {
    if (event.type === 'mine-place-status' && hear(event.status)) off();
  });
}

export function PlacingLine({
  t,
  locale,
  placing,
}: {
  t: Translate;
  locale: string;
  placing: Placing;
}): ReactNode {
  const { status, undo } = placing;
  if (!status) return null;
  return (
    <div className="sm-placing" data-testid="summon-placing">
      <p role="status">{placeWords(t, locale, status, (bytes) => sizeWords(bytes, locale))}</p>
      {!OVER.includes(status.stage) && status.done > 0 && (
        <Button look="outline" onMouseDown={(event) => event.preventDefault()} onClick={undo}>
          {t('teammate.all.progress.undo')}
        </Button>
      )}
    </div>
  );
}
