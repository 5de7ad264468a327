// The calls for which the service thinks. Each belongs to its company: what ends after a switch changes nothing on the screen.
// When a browser loses the answer the service goes on working, so the record is watched until its next step has changed.
import { useCallback, useEffect, useRef, useState } from 'react';
import type { NextKind, Overview } from '#shared/service/growth/kelvora.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { followJob } from '../../../core/service/follow-job.ts';
import { errText, statusOf } from '../../../core/service/network-error.ts';
import { kl } from '../frame/kl.ts';
import { REASONING, type Thinking } from '../model/next-steps.ts';

export interface Run {
  thinking: Thinking;
  /** The browser has lost the answer. */
  slow: boolean;
  hasFailed: boolean;
}

const log = createLogger('Kelvora');

/** Of an answer that got lost on its way: the work may well have been done. */
const LOST = [0, 408, 502, 504];
const LOOK_MS = 5000;
/** Ten minutes. */
const MOST_LOOKS = 120;

interface Reasoned {
  ask(): Promise<unknown>;
  look(): Promise<Pick<Overview, 'nextAction'>>;
  /** What was to come next when it was asked. */
  before: NextKind;
  lost(): void;
  signal?: AbortSignal;
  /** In tests, time passes faster. */
  pause?(): Promise<unknown>;
}

/** Whether the service has come to an end with it: for this person, or for somebody who was quicker. */
export async function reason({ ask, look, before, lost, ...more }: Reasoned): Promise<boolean> {
  let isLost = false;
  try {
    await ask();
    return true;
  } catch (failure) {
    const status = statusOf(failure);
    isLost = status !== undefined && LOST.includes(status);
    if (isLost) lost();
    else log.warn('reasoning failed', status ?? errText(failure, 'no reason given').slice(0, 80));
  }
  const hear = ({ nextAction }: Pick<Overview, 'nextAction'>) => nextAction?.kind !== before || undefined;
  const mostLooks = isLost ? MOST_LOOKS : 1;
  return (await followJob({ ask: look, hear, everyMs: LOOK_MS, mostLooks, ...more })) === true;
}

const CALLS: Readonly<Record<Thinking, (company: string, experiment: string) => Promise<unknown>>> = {
  analyze: kl.analyze,
  generate_assumptions: kl.generateAssumptions,
  select_investigation: kl.selectInvestigation,
  design_experiment: kl.designExperiment,
  interpret_evidence: kl.interpret,
};

export interface Thought {
  company: string;
  thinking: Thinking;
  before: NextKind;
  /** The one whose evidence is read. */
  experiment?: string;
}

export interface Reasoning {
  /** Of the company that is shown; one that has failed stays until the next one. */
  run: Run | null;
  /** While one is under way for this company, another press changes nothing. */
  think(thought: Thought): Promise<void>;
  /** Nobody waits for it any more. */
  giveUp(): void;
}

/** `ended` is told only of the company that is still shown: it loads the record anew. */
export function useReasoning(
  company: string | null,
  ended: (thinking: Thinking) => Promise<unknown>,
): Reasoning {
  const [runs, setRuns] = useState<ReadonlyMap<string, Run>>(new Map());
  const under = useRef(new Map<string, AbortController>());
  const latest = useRef({ company, ended });
  latest.current = { company, ended };
  useEffect(() => {
    const all = under.current;
    return () => {
      for (const run of all.values()) run.abort();
    };
  }, []);

  const change = useCallback((of: string, news: Partial<Run> | null): void => {
    setRuns((all) => {
      const next = new Map(all);
      if (news) next.set(of, { ...all.get(of)!, ...news });
      else next.delete(of);
      return next;
    });
  }, []);
  const giveUp = useCallback((): void => {
    const { company: of } = latest.current;
    if (!of) return;
    under.current.get(of)?.abort();
    under.current.delete(of);
    change(of, null);
  }, [change]);
  const think = useCallback(
    async ({ company: of, thinking, before, experiment = '' }: Thought): Promise<void> => {
      if (under.current.has(of)) return;
      const stop = new AbortController();
      under.current.set(of, stop);
      change(of, { thinking, slow: false, hasFailed: false });
      const isDone = await reason({
        ask: () => CALLS[thinking](of, experiment),
        look: () => kl.overview(of),
        before,
        lost: () => !stop.signal.aborted && change(of, { slow: true }),
        signal: stop.signal,
      });
      // Another one may have begun since it was given up.
      if (stop.signal.aborted) return;
      if (isDone && latest.current.company === of) await latest.current.ended(thinking);
      if (stop.signal.aborted) return;
      under.current.delete(of);
      change(of, isDone ? null : { hasFailed: true });
    },
    [change],
  );
  return { run: (company && runs.get(company)) || null, think, giveUp };
}

/** What the service does meanwhile; none when nothing is under way. */
export function stagesOf(run: Run | null): readonly string[] | null {
  return run && !run.hasFailed ? REASONING[run.thinking].stages : null;
}
