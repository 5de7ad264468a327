// While the service waits with a build for somebody to look at its plan, the plan stands on the stream.
import { type ReactNode, useEffect, useState } from 'react';
import type { Draft, DraftAnswer } from '#shared/service/draft.ts';
import { apiFetch } from '../../../core/service/api-client.ts';
import { useAction } from '../../../core/service/use-action.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { DraftBoard } from '../../../create/draft/draft-board.tsx';

const ROUTE = '/ai/gen/draft';
const LOOK_EVERY_MS = 1200;

/** The plan that a build waits with; null when it doesn't wait. */
export function useDraft(folderPath: string | null): [draft: Draft | null, answered: () => void] {
  const [draft, setDraft] = useState<Draft | null>(null);
  const [isAnswered, setAnswered] = useState(false);
  useEffect(() => {
    if (!folderPath || isAnswered) return;
    let timer: ReturnType<typeof setTimeout>;
    let isWanted = true;
    const look = async () => {
      const path = `${ROUTE}?folderPath=${encodeURIComponent(folderPath)}`;
      const options = { credentials: 'include', noRetry: true, silent: true } as const;
      // Without an answer the plan stays as it is, with what the person has changed in it.
      const found = await apiFetch<Draft | null>('GET', path, undefined, options).catch(() => undefined);
      if (!isWanted) return;
      if (found !== undefined) setDraft((shown) => (found?.pages.length ? sameOr(shown, found) : null));
      timer = setTimeout(look, LOOK_EVERY_MS);
    };
    void look();
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [folderPath, isAnswered]);
  return [isAnswered ? null : draft, () => setAnswered(true)];
}

export function DraftStep(props: { folderPath: string; draft: Draft; onAnswered(): void }): ReactNode {
  const { folderPath, draft, onAnswered } = props;
  const { t } = useTranslation();
  const send = useAction(
    'draft',
    (given: DraftAnswer) =>
      apiFetch('POST', ROUTE, { folderPath, answer: given }, { credentials: 'include', silent: true }),
    t('draft.notSent'),
    { inNotice: true },
  );
  // The plan goes once the service has it.
  const answer = async (given: DraftAnswer) => (await send.run(given)) && onAnswered();
  return <DraftBoard draft={draft} isBusy={send.isBusy} onAnswer={(given) => void answer(given)} />;
}

/** The board takes in new pages only. */
function sameOr(shown: Draft | null, found: Draft): Draft {
  const isSame = shown && JSON.stringify(shown) === JSON.stringify(found);
  return isSame ? shown : found;
}
