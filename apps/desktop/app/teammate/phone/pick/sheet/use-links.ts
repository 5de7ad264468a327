// One's photo links that still run, and what can be done about them.
import { useState } from 'react';
import { teammateAsker } from '#shared/teammate/ask-service.ts';
import type { PickDecision } from '#shared/teammate/records/photo-links.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import { type Answer, useAnswer } from '../../../../core/service/use-answer.ts';
import { useProblem } from '../../../../core/service/use-problem.ts';
import type { Translate } from '../../../../core/words/translate.ts';
import { errorWords } from '../../../settings/stack/error-words.ts';
import type { PickLinkActivity } from '../activity.ts';
import { contactKind, type JoinableTeam, type PickDeps } from '../pick-deps.ts';
import { forgetLink, readLinks } from '../serve-links.ts';
import { shareUrl } from '../share-url.ts';
import { statusOf } from '../transport.ts';

type Mark = 'sending' | 'done';

export interface OwnLinks extends Answer<PickLinkActivity[]> {
  /** By the request's id; an invitation's is led by "j". */
  marks: Readonly<Partial<Record<string, Mark>>>;
  /** What has failed last. */
  problem: string;
  decide(linkId: string, requestId: string, decision: PickDecision): Promise<void>;
  add(team: JoinableTeam, requestId: string, contact: string | null): Promise<void>;
  /** Answers whether it is off. */
  turnOff(linkId: string): Promise<boolean>;
}

/** Others ask while the sheet is open. */
const AGAIN_MS = 4000;
const log = createLogger('teammate');

export function useLinks(t: Translate, deps: PickDeps): OwnLinks {
  const ask = teammateAsker(deps.api.json);
  const [marks, setMarks] = useState<OwnLinks['marks']>({});
  const [problem, setProblem] = useProblem(t('teammate.pickLink.yours'));
  const links = useAnswer(
    'photo links',
    'mine',
    () => readLinks(deps),
    (error) => errorWords(t, error),
    { againMs: () => AGAIN_MS },
  );

  /** Marked while it runs. A failure leaves everything as it was, and so does work that answers false. */
  async function act(mark: string, failed: string, work: () => Promise<unknown>): Promise<boolean> {
    if (marks[mark]) return false;
    const note = (now?: Mark) => setMarks((all) => ({ ...all, [mark]: now }));
    note('sending');
    setProblem('');
    try {
      const isDone = (await work()) !== false;
      note(isDone ? 'done' : undefined);
      return isDone;
    } catch (error) {
      log.warn(`[pick] ${failed}`, { status: statusOf(error) });
      note();
      setProblem(errorWords(t, error));
      return false;
    }
  }

  return {
    ...links,
    marks,
    problem,
    async decide(link, request, decision) {
      const route = 'POST /teammate/links/:link/pick/requests/:request/:decision';
      const isDone = await act(request, 'decision not saved', () => ask(route, { link, request, decision }));
      if (isDone) await links.again();
    },
    async add(team, request, contact) {
      const kind = contactKind(contact);
      if (!contact || !kind) return;
      await act(`j${request}`, 'invite not made', async () => {
        const invite = await deps.invite(team, contact, kind);
        if (!invite) return true;
        const text = t('teammate.pickLink.act.inviteText', { team: team.name });
        if ((await shareUrl(invite.url, text)) !== 'none') return true;
        // Nobody has the address, and nobody shall come in by it.
        await invite.revoke().catch(() => {});
        return false;
      });
    },
    async turnOff(link) {
      const isOff = await act(link, 'not turned off', () => ask('POST /teammate/links/:link/revoke', { link }));
      if (!isOff) return false;
      forgetLink(link);
      await deps.jobs.drop(link);
      await links.again();
      return true;
    },
  };
}
