// A PDF that looks private can go as a copy in which its private numbers are covered.
import { type ReactNode, useRef, useState } from 'react';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useAction } from '../../../core/service/use-action.ts';
import type { BlackoutCopy } from '../../blackout/make-copy.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { dropStaged, noteStaged } from '../docks/pieces/staged-copies.ts';
import type { ThreadEnv } from '../thread-env.ts';

const BlackoutReview = lazyNamed(() => import('../../blackout/blackout-review.tsx'), 'BlackoutReview');

export interface HideNumbersProps {
  r: ReceivedAsk;
  row: OfferCandidate;
  env: ThreadEnv;
  isBusy: boolean;
  /** Sends what waits in place of the file; false when it didn't go. */
  onSend(): Promise<boolean>;
}

/** Only the computer that has the file can cover it. */
export function canHideNumbers(host: TeammateHost, row: OfferCandidate): boolean {
  const canCover = host.blackoutRead && host.blackoutStage && host.ownsCandidate?.(row);
  return Boolean(canCover) && /\.pdf$/i.test(row.name);
}

export function HideNumbers({ r, row, env, isBusy, onSend }: HideNumbersProps): ReactNode {
  const { t, host } = env;
  const [file, setFile] = useState<{ bytes: Uint8Array; name: string } | null>(null);
  const reading = useAction(
    'blackout',
    async () => {
      const read = await host.blackoutRead!(r, row);
      if (!read) throw new Error('[blackout] the file is gone');
      setFile(read);
    },
    t('teammate.requests.viewFailed'),
    { inNotice: true },
  );

  /** One copy after another: their pages are handed over to the same place. */
  const last = useRef<Promise<unknown>>(Promise.resolve());
  function sendCovered(copy: BlackoutCopy, signal: AbortSignal): Promise<void> {
    const turn = last.current.then(() => handOver(copy, signal));
    last.current = turn.catch(() => {});
    return turn;
  }

  /** Whoever closes the review meanwhile sends nothing. */
  async function handOver(copy: BlackoutCopy, signal: AbortSignal): Promise<void> {
    signal.throwIfAborted();
    const { id } = r.target;
    await host.blackoutStage!(r, row, copy);
    noteStaged(id, row.ref);
    if (!signal.aborted && (await onSend())) return;
    // The next press means the file itself.
    await host.blackoutDrop?.(r, row);
    dropStaged(id, row.ref);
    signal.throwIfAborted();
    throw new Error('[blackout] the copy was not sent');
  }

  return (
    <>
      <Button look="outline" disabled={isBusy} busy={reading.isBusy} onClick={() => void reading.run()}>
        {t('teammate.review.hideNumbers')}
      </Button>
      {file && <BlackoutReview {...file} send={sendCovered} onClose={() => setFile(null)} />}
    </>
  );
}
