// While the service waits with a build for somebody to look at its plan, the plan stands on the stream.

import { type ReactNode, useEffect, useRef, useState } from 'react';
import type { Draft, DraftAnswer } from '#shared/service/draft.ts';
import { ask } from '../../../core/service/ask.ts';
import { useJob } from '../../../core/service/follow-job.ts';
import { useAction } from '../../../core/service/use-action.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { NO_DRAFT } from '../../../create/draft/board-model.ts';
import { DraftBoard } from '../../../create/draft/draft-board.tsx';
import { isPlanChanged, keepPlan, keptPlan } from '../../../create/draft/kept-plan.ts';

const QUIETLY = { credentials: 'include', silent: true } as const;
const LOOK_EVERY_MS = 1200;

/** The plan that a build waits with; null when it doesn't wait. */
export function useDraft(folderPath: string | null): [draft: Draft | null, answered: () => void] {
  const [draft, setDraft] = useState<Draft | null>(null);
  const [isAnswered, setAnswered] = useState(false);
  useEffect(() => {
    if (folderPath) return;
    // The build is being written by now, or over: another try has a plan of its own.
    setDraft(null);
    setAnswered(false);
  }, [folderPath]);
  useJob(folderPath && !isAnswered ? folderPath : null, {
    everyMs: LOOK_EVERY_MS,
    // Without an answer the plan stays as it is, with what the person has changed in it.
    ask: () =>
      ask(
        'GET /ai/gen/draft',
        {},
        {
          // The build waits for whoever has begun to change it, also when their computer falls asleep.
          query: { folderPath: folderPath!, ...(draft && isPlanChanged(folderPath!) && { isChanged: true }) },
          credentials: 'include',
          noRetry: true,
          silent: true,
        },
      ),
    hear: (found) => setDraft((shown) => (found?.pages.length ? sameOr(shown, found) : null)),
  });
  return [isAnswered ? null : draft, () => setAnswered(true)];
}

export function DraftStep(props: { folderPath: string; draft: Draft; onAnswered(): void }): ReactNode {
  const { folderPath, draft, onAnswered } = props;
  const { t } = useTranslation();
  const send = useAction(
    'draft',
    (given: DraftAnswer) => ask('POST /ai/gen/draft', {}, { body: { folderPath, answer: given }, ...QUIETLY }),
    t('draft.notSent'),
    { inNotice: true },
  );
  const [before] = useState(() => keptPlan(folderPath, draft.pages));
  const board = useRef(before);
  const keptAt = useRef(folderPath);
  useEffect(() => {
    if (keptAt.current === folderPath) return;
    // The folder has another name.
    keepPlan(keptAt.current, NO_DRAFT);
    keptAt.current = folderPath;
    keepPlan(folderPath, board.current);
  }, [folderPath]);
  // The plan goes once the service has it. What was put right in it is kept: the build may fail, and be tried again.
  const answer = async (given: DraftAnswer) => {
    if (await send.run(given)) onAnswered();
  };
  return (
    <DraftBoard
      draft={draft}
      before={before}
      isBusy={send.isBusy}
      onChange={(changed) => {
        board.current = changed;
        keepPlan(folderPath, changed);
      }}
      onAnswer={(given) => void answer(given)}
    />
  );
}

/** The board takes in new pages only. */
function sameOr(shown: Draft | null, found: Draft): Draft {
  const isSame = shown && JSON.stringify(shown) === JSON.stringify(found);
  return isSame ? shown : found;
}
