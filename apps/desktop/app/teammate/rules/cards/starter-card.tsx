// Before there is any rule: a few that most people want. Nothing goes without asking unless its line is ticked.

import { type ReactNode, useId, useState } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useAction } from '../../../core/service/use-action.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { starterAudience } from '../client/name-book.ts';
import { rulesNames } from '../client/rules-names.ts';
import type { RuleSuggestion, RulesClient } from '../client/types.ts';
import { AnswerFailed } from '../pieces/answer-failed.tsx';
import type { RuleDraft } from '../reading/rule-draft.ts';
import { saidStore } from '../said/said-store.ts';
import { starterHoldDetail, suggestionLine } from '../words/suggestion-words.ts';
import { draftTitle } from './draft-title.ts';

export interface StarterCardProps {
  suggestion: RuleSuggestion;
  client: RulesClient;
  t: Translate;
  locale: string;
  fresh: boolean;
}

export function StarterCard({ suggestion, client, t, locale, fresh }: StarterCardProps): ReactNode {
  const { id, lines = [], evidence } = suggestion;
  // May be null when no names are known. The filter below then leaves out the lines that send by
  // themselves, just as it does when there is no team.
  const audience = starterAudience(rulesNames());
  // Firms are always asked about, whatever is chosen here.
  const offered = lines.filter(
    ({ effect, who }) => who.kind !== 'firm' && (effect !== 'auto' || audience?.team),
  );
  // Worked out once, when the card first appears. Of an 'auto' line A and a 'hold' line B, only B
  // starts ticked; A has to be ticked by hand. Lines are told apart by their words, so these must
  // differ within one suggestion.
  const [chosen, setChosen] = useState<readonly string[]>(() =>
    offered.filter(({ effect }) => effect !== 'auto').map(({ words }) => words),
  );
  // Ties each label to its box, as in base-0 and base-1, without clashing with another card on the
  // page.
  const base = useId();
  // The order matters: saving comes first because the ids of the made rules are needed below, and
  // if it fails, neither a confirmed card nor an answer is left behind. The suggestion is answered
  // last.
  const begin = useAction(
    'rule-starter',
    async () => {
      // Goes through offered and not through chosen, so words of a line that is no longer offered
      // make no rule. The count belongs to the suggestion and is taken off the draft.
      const drafts = offered
        .filter(({ words }) => chosen.includes(words))
        .map(({ count: _, ...draft }): RuleDraft => draft);
      const made = await client.save(drafts, 'starter');
      // They stand in the place of this card, each with its end.
      const said = saidStore.add('self', '', drafts);
      // With 'confirmed' RuleCard draws the finished rule and doesn't ask again. The ids are those
      // the client gave back, not the number of drafts, so the card shows what was really made.
      saidStore.update(said.id, { state: 'confirmed', ruleIds: made.map((rule) => rule.id) });
      // Only the ticked ones are made.
      await client.answer(id, 'undo');
    },
    () => t('teammate.w3.ruleux.error'),
  );
  // Saves nothing, whatever is ticked. Each of the two actions disables the other's button while
  // it runs, so the suggestion can't get both answers at once.
  const later = useAction(
    'rule-starter-later',
    () => client.answer(id, 'not-now'),
    () => t('teammate.w3.ruleux.error'),
  );
  // Both actions share one place for their failure; that of begin goes first if both have one.
  const failure = begin.failure ?? later.failure;
  return (
    <section className="ru-card" data-testid="rule-starter" data-fresh={fresh || undefined}>
      <h3>{suggestionLine(t, locale, suggestion)}</h3>
      <ul className="ru-starter">
        {offered.map((line, at) => (
          <li key={line.words}>
            <input
              id={`${base}-${at}`}
              type="checkbox"
              checked={chosen.includes(line.words)}
              onChange={({ target }) =>
                setChosen(
                  target.checked ? [...chosen, line.words] : chosen.filter((words) => words !== line.words),
                )
              }
            />
            <label htmlFor={`${base}-${at}`}>
              <span>{draftTitle(t, locale, line)}</span>
              {line.effect !== 'auto' && <small>{starterHoldDetail(t, locale, evidence.kinds)}</small>}
            </label>
          </li>
        ))}
      </ul>
      <div className="ru-acts">
        <Button
          look="primary"
          disabled={chosen.length === 0 || later.isBusy}
          busy={begin.isBusy}
          onClick={() => void begin.run()}
        >
          {t('teammate.w3.ruleux.card.confirm')}
        </Button>
        <Button disabled={begin.isBusy} onClick={() => void later.run()}>
          {t('teammate.w3.ruleux.suggest.notNow')}
        </Button>
      </div>
      <AnswerFailed failure={failure} />
    </section>
  );
}
