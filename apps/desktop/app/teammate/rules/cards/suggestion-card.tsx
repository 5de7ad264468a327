// A rule that would have saved the person work, or one that was just turned off for them.

import type { ReactNode } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { SuggestionAnswer } from '#shared/teammate/standing/engine-records.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import { useAction } from '../../../core/service/use-action.ts';
import { useStore } from '../../../core/store.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { RuleSuggestion, RulesClient } from '../client/types.ts';
import { AnswerFailed } from '../pieces/answer-failed.tsx';
import { suggestionLine } from '../words/suggestion-words.ts';
import { answeredStore, noteAnswered } from './answered-store.ts';
import { draftTitle } from './draft-title.ts';

export interface SuggestionCardProps {
  suggestion: RuleSuggestion;
  client: RulesClient;
  t: Translate;
  locale: string;
  fresh: boolean;
  /** The names of files that were sent before. */
  before?: readonly string[];
  /** Puts its words where they can be changed and said. */
  onSayDifferently?(words: string): void;
}

const log = createLogger('ruleux');

export function SuggestionCard(props: SuggestionCardProps): ReactNode {
  // Without earlier files the list is empty, and the line that names them is left out.
  const { suggestion, client, t, locale, fresh, before = [], onSayDifferently } = props;
  const { id, kind, applied, draft } = suggestion;
  // The answer is read from a store and not from state in this card, so it is still there when the
  // card is mounted again. threadItems reads the same store to keep answered suggestions in the
  // thread.
  const answered = useStore(answeredStore, (all) => all.get(id)?.answer);
  const answer = useAction(
    'rule-suggestion',
    async (said: SuggestionAnswer) => {
      try {
        await client.answer(id, said);
      } catch (error) {
        // Logged here and thrown on. If the error were swallowed, the code below would note an
        // answer that was never taken, and useAction would have no failure to show.
        log.warn('[ruleux] suggestion not answered', { kind, code: errCode(error) });
        throw error;
      }
      // 'not-now' isn't noted, so it never turns the card into its answered line. The others are
      // noted only after the client has taken them; until then the buttons stay.
      if (said !== 'not-now') noteAnswered(suggestion, said);
    },
    () => t('teammate.w3.ruleux.error'),
  );
  // Has to stay below the hooks: returning before them would change how many are called between
  // one render and the next.
  if (answered) {
    return (
      <p className="ru-quiet" role="status" data-testid="suggestion-answered">
        {answeredWords()}
      </p>
    );
  }
  return (
    <section className="ru-card" data-testid="suggestion" data-fresh={fresh || undefined}>
      <p>{suggestionLine(t, locale, suggestion)}</p>
      {kind === 'make-rule' && <h3>{draftTitle(t, locale, draft)}</h3>}
      {before.length > 0 && (
        <p className="ru-quiet">{t('teammate.remember.offer.before', { files: before.join(', ') })}</p>
      )}
      <div className="ru-acts">
        <Button look="primary" busy={answer.isBusy} onClick={() => void answer.run('yes')}>
          {t(`teammate.w3.ruleux.suggest.yes.${kind}`)}
        </Button>
        <Button disabled={answer.isBusy} onClick={() => void answer.run(applied ? 'undo' : 'not-now')}>
          {t(applied ? 'teammate.w3.ruleux.suggest.undo' : 'teammate.w3.ruleux.suggest.notNow')}
        </Button>
        {kind === 'make-rule' && onSayDifferently && (
          <Button disabled={answer.isBusy} onClick={() => onSayDifferently(draftTitle(t, locale, draft))}>
            {t('teammate.w3.ruleux.card.differently')}
          </Button>
        )}
      </div>
      <AnswerFailed failure={answer.failure} />
    </section>
  );

  // A suggested rule is answered with its title. One that was applied already tells 'undone' or
  // 'kept': its second button runs 'undo', which gives 'undone', while 'yes' gives 'kept'. The
  // last line is for the rest, where this card notes only a 'yes'.
  function answeredWords(): string {
    if (kind === 'make-rule') return draftTitle(t, locale, draft);
    if (applied) return t(`teammate.w3.ruleux.suggest.done.${answered === 'undo' ? 'undone' : 'kept'}`);
    return t('teammate.w3.ruleux.suggest.done.loosen');
  }
}
