// What the sheet shows of what was learned, and how it is forgotten.
import { useEffect } from 'react';
import type { LearnSummary } from '#shared/teammate/learning/learned.ts';
import type { SearchLearnSummary } from '#shared/teammate/learning/search-events.ts';
import { type Answer, useAnswer } from '../../../core/service/use-answer.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { searchLearnBridge } from '../../summon/learning/learn-bridge.ts';
import { learnBridge, learnChanged, onLearnChange } from '../learn-bridge.ts';

export interface Learned {
  /** What was learned of the person's answers to others. */
  answers: LearnSummary | null;
  /** What was learned of the person's own searches. */
  searches: SearchLearnSummary | null;
}

export function useLearned(t: Translate): Answer<Learned> {
  const learned = useAnswer('learn', 'summary', read, t('teammate.learn.unread'), { keepsLast: true });
  const { again } = learned;
  useEffect(() => onLearnChange(() => void again()), [again]);
  return learned;
}

async function read(): Promise<Learned> {
  const [answers = null, searches = null] = await Promise.all([
    learnBridge()?.summary(),
    searchLearnBridge()?.summary(),
  ]);
  if (!answers && !searches) throw new Error('no answer');
  return { answers, searches };
}

/** Fails unless all of it is gone. */
export async function forgetLearned(): Promise<void> {
  const gone = await Promise.all([learnBridge()?.reset(), searchLearnBridge()?.forget()]);
  learnChanged();
  if (!gone.every((one) => one === true)) throw new Error('something is left');
}

/** Fails when the computer's program refuses. */
export async function mustLearn(done: Promise<boolean> | undefined): Promise<void> {
  if (!(await done)) throw new Error('refused');
  learnChanged();
}
