// A rule that was said and isn't one yet: what it would do, what is still to be settled, and the press that makes it one.

import { type ReactNode, useMemo, useRef, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { prefersReducedMotion } from '../../../core/kit/movement/reduced-motion.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { useAction } from '../../../core/service/use-action.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { RulesClient } from '../client/types.ts';
import { AnswerFailed } from '../pieces/answer-failed.tsx';
import { normaliseDraft } from '../reading/normalise.ts';
import { openQuestion } from '../reading/open-question.ts';
import type { RuleContext, RuleDraft } from '../reading/rule-draft.ts';
import { type SaidItem, saidStore } from '../said/said-store.ts';
import { AdjustDraft } from './adjust-draft.tsx';
import { confirmSaid } from './confirm-said.ts';
import { DraftView } from './draft-view.tsx';
import { OpenQuestions } from './open-questions.tsx';
import { SayDifferently } from './say-differently.tsx';

export interface OpenCardProps {
  item: SaidItem;
  client: RulesClient;
  t: Translate;
  locale: string;
  ctx: RuleContext;
  thumbs: boolean;
  fresh: boolean;
  /** The words were meant as an ask. Absent where nobody is asked. */
  onAsk?: ((words: string) => void) | undefined;
  /** The card has given way, and the keyboard is nowhere. */
  onSettled?: (() => void) | undefined;
}

/**
 * The timer doesn't watch the styles: whatever they do under data-folding has this long before the
 * item is marked as confirmed.
 */
const FOLD_MS = 200;

const log = createLogger('ruleux');

/**
 * The drafts live here and are copied to saidStore at each change. Answers, adjustments and new
 * words all go through keep, after which the open questions are worked out afresh. Confirming
 * makes the rules, folds the card and only then marks the item.
 */
export function OpenCard(props: OpenCardProps): ReactNode {
  const { item, client, t, locale, ctx, thumbs, fresh, onAsk, onSettled } = props;
  // Taken from the item once, at mount. Later changes go through keep, which writes both this
  // state and the store.
  const [drafts, setDrafts] = useState(() => item.drafts.map(normaliseDraft));
  /** Whoever comes back to the card finds what they have changed. */
  const keep = (next: RuleDraft[]): void => {
    setDrafts(next);
    saidStore.update(item.id, { drafts: next });
  };
  const [isAdjusting, setAdjusting] = useState(false);
  const [isFolding, setFolding] = useState(false);
  // The function is passed, not called, so the time is taken at mount and stays the same until it
  // is stored with the confirmation.
  const [shownMs] = useState(Date.now);
  // Matches by place of the draft. A ref, because nothing drawn here depends on them and a new
  // count needn't render the card again.
  const counts = useRef<number[]>([]);
  const card = useRef<HTMLElement>(null);
  const questions = useMemo(() => drafts.map(openQuestion), [drafts]);
  // One question at a time, from the first draft that has one: null, who, what gives 1, and 2 once
  // that is answered. With -1 nothing is open, and only then can the rule be confirmed.
  const asked = questions.findIndex((question) => question !== null);
  // With a client of kind “none” the questions, the confirming and the adjusting are left out, and
  // a note is shown instead.
  const isKept = client.kind !== 'none';
  // The copy made by with is a new array, which React needs to see a change. Normalising comes
  // first, so that questions are asked of the cleaned draft.
  const change = (at: number, draft: RuleDraft): void => keep(drafts.with(at, normaliseDraft(draft)));

  const confirm = useAction(
    'rule-confirm',
    async () => {
      try {
        const made = await confirmSaid(client, drafts, ctx.folderPaths ?? []);
        // Goes by place, which holds because confirmSaid returns the drafts in the order given.
        // Counts of 4, none and 3 become 4, 0 and 3, with 7 as their sum.
        const each = made.drafts.map((_, at) => ({ n: counts.current[at] ?? 0 }));
        const count = each.reduce((sum, { n }) => sum + n, 0);
        setAdjusting(false);
        // Kept back until the fold is over, since this update is what says that the item is no
        // longer open.
        const settle = (): void => {
          saidStore.update(item.id, { ...made, state: 'confirmed', count, counts: each, shownMs });
          onSettled?.();
        };
        if (prefersReducedMotion()) return settle();
        // Measured before data-folding is set: a height of auto gives a transition nothing to
        // start from, a number of pixels does.
        card.current?.style.setProperty('--ru-height', `${card.current.offsetHeight}px`);
        // The action ends as soon as the timer is set, so this keeps the confirm button busy for
        // the rest of the fold.
        setFolding(true);
        setTimeout(settle, FOLD_MS);
      } catch (error) {
        // Object() allows for a thrown null or undefined, whose name couldn't be read directly.
        log.error('[ruleux] save failed', { name: Object(error).name, code: errCode(error) });
        throw error;
      }
    },
    () => t('teammate.w3.ruleux.error'),
  );

  return (
    <section
      ref={card}
      className="ru-card"
      data-testid="rule-card"
      data-state="open"
      data-fresh={fresh || undefined}
      data-folding={isFolding || undefined}
    >
      <p className="ru-said" dir="auto">
        “{item.text}”
      </p>
      {drafts.map((draft, at) => (
        <DraftView
          key={at}
          draft={draft}
          client={client}
          t={t}
          locale={locale}
          thumbs={thumbs}
          onCount={(n) => {
            // When new words give fewer drafts, numbers further on may remain, but confirming
            // reads only as many as there are drafts.
            counts.current[at] = n;
          }}
        />
      ))}
      {isKept && asked >= 0 && (
        <OpenQuestions
          question={questions[asked]!}
          draft={drafts[asked]!}
          ctx={ctx}
          t={t}
          onChange={(draft) => change(asked, draft)}
        />
      )}
      {!isKept && <p className="ru-quiet">{t('teammate.w3.ruleux.card.elsewhere')}</p>}
      {isAdjusting &&
        drafts.map((draft, at) => (
          <AdjustDraft key={at} draft={draft} t={t} onChange={(next) => change(at, next)} />
        ))}
      {(isAdjusting || asked >= 0) && (
        <SayDifferently client={client} ctx={ctx} t={t} onRead={(read) => keep(read.map(normaliseDraft))} />
      )}
      <div className="ru-acts">
        {isKept && (
          <Button
            look="primary"
            disabled={asked >= 0}
            busy={confirm.isBusy || isFolding}
            testId="rule-confirm"
            onClick={() => void confirm.run()}
          >
            {t('teammate.w3.ruleux.card.confirm')}
          </Button>
        )}
        {onAsk && drafts.some(({ unsure }) => unsure === 'now-or-rule') && (
          <Button look="outline" disabled={confirm.isBusy} onClick={() => onAsk(item.text)}>
            {t('teammate.w3.ruleux.card.justAsk')}
          </Button>
        )}
        {isKept && (
          <Button
            aria-expanded={isAdjusting}
            disabled={confirm.isBusy}
            onClick={() => setAdjusting(!isAdjusting)}
          >
            {t('teammate.w3.ruleux.card.adjust')}
          </Button>
        )}
        <Button
          disabled={confirm.isBusy}
          testId="rule-drop"
          onClick={() => {
            // Only the stored item changes; the client isn't called, and there is no fold to wait
            // for.
            saidStore.update(item.id, { state: 'dropped' });
            onSettled?.();
          }}
        >
          {t('teammate.w3.ruleux.card.drop')}
        </Button>
      </div>
      <AnswerFailed failure={confirm.failure} />
    </section>
  );
}
