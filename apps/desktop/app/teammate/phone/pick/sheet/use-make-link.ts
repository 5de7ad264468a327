// Making a photo link, step by step.
import { useEffect, useRef, useState } from 'react';
import { LINK_LIMITS } from '#shared/crypto/link/link-key.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import { type MadePickLink, makePickLink, type PickPhase } from '../make-link.ts';
import { keepUploading } from '../originals.ts';
import type { PickDeps, PickSender } from '../pick-deps.ts';
import { rememberLink } from '../serve-links.ts';
import type { PickSource } from '../sources.ts';
import { statusOf } from '../transport.ts';

export interface LinkWishes {
  title: string;
  /** The sender looks at each request first. */
  decides: boolean;
  /** Whoever opens it may join the sender's team. */
  join: boolean;
}

export interface LinkMaking {
  step: 'choosing' | 'making' | 'ready' | 'failed';
  phase: PickPhase | null;
  made: MadePickLink | null;
  /**
   * A failure while making is told by `step`, not by a rejection.
   */
  make(wishes: LinkWishes, sender: PickSender | Promise<PickSender>): Promise<void>;
}

const log = createLogger('teammate');

export function useMakeLink(
  sources: readonly PickSource[],
  deps: PickDeps,
  onMade: (made: MadePickLink) => void,
): LinkMaking {
  const [step, setStep] = useState<LinkMaking['step']>('choosing');
  const [phase, setPhase] = useState<PickPhase | null>(null);
  const [made, setMade] = useState<MadePickLink | null>(null);
  // A ref, because the cleanup on unmounting must reach the newest controller and changing it
  // needs no drawing.
  const making = useRef<AbortController>(null);
  // Whoever closes the sheet meanwhile has handed out nothing.
  useEffect(() => () => making.current?.abort(), []);

  async function make(
    { title, decides, join }: LinkWishes,
    sender: PickSender | Promise<PickSender>,
  ): Promise<void> {
    // After a failure the step is "failed", which passes here, so the sender can try again.
    if (sources.length === 0 || sources.length > LINK_LIMITS.photosMax || step === 'making') return;
    setStep('making');
    setPhase({ step: 'previews', done: 0, of: sources.length });
    // Settled once, before anything is awaited, so that the mode and the keeping of a job agree.
    const isResumable = canResume(sources, deps);
    making.current = new AbortController();
    const { signal } = making.current;
    try {
      // The sender may still be loading. If that fails, it ends in the catch below like any other
      // step.
      const { from, team } = await sender;
      // A title of blanks is left out. `join` and the team's name go in together or not at all: a
      // wish to join without a team adds neither.
      const card = { from, title: title.trim() || undefined, ...(join && team && { join, team: team.name }) };
      // Approving later needs photos that can be read later, so without that the link is "open"
      // even if `decides` is set.
      const mode = decides && isResumable ? 'approve' : 'open';
      const link = await makePickLink({ sources, card, mode, api: deps.api, onPhase: setPhase, signal });
      const { id, key, expiresAt } = link;
      rememberLink(link, sources);
      if (isResumable) {
        const job = {
          id,
          key,
          ids: sources.map((one) => one.id),
          kinds: sources.map(({ kind }) => kind),
          expiresAt,
        };
        // The link already exists at the service, so a job that can't be stored is logged and the
        // making goes on.
        await deps.jobs
          .put(job)
          .catch((error) => log.warn('[pick] job not kept', { name: (error as Error)?.name }));
      }
      // Not awaited, so the address appears while originals are still being sent. All are due:
      // three sources give 0, 1 and 2.
      if (mode === 'open') keepUploading(id, key, sources, [...sources.keys()], [], deps.api);
      setMade(link);
      setStep('ready');
      onMade(link);
    } catch (error) {
      // The sheet is gone, so there is no failure to show.
      if (signal.aborted) return;
      // `Object` lets even a thrown null or undefined be taken apart without a second error.
      const { code } = Object(error) as { code?: string };
      log.warn('[pick] link not made', { code: code ?? statusOf(error) ?? 'error' });
      setStep('failed');
    }
  }

  return { step, phase, made, make };
}

/** The photos can be read again when somebody is let have them later. */
export function canResume(sources: readonly PickSource[], { sourcesOf }: Pick<PickDeps, 'sourcesOf'>): boolean {
  // Ids and kinds are two lists matched by position, the same shape a kept job has.
  return sourcesOf({ ids: sources.map(({ id }) => id), kinds: sources.map(({ kind }) => kind) }) !== null;
}
