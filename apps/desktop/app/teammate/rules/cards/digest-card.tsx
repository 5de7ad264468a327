// Several suggestions at once, at most every week: they unfold when the person wants them.
import { Eye } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import type { RuleSuggestion, RulesClient } from '../client/types.ts';
import { counted } from '../words/word-pieces.ts';
import { SuggestionCard } from './suggestion-card.tsx';
import { useMarkShown } from './use-mark-shown.ts';

export interface DigestCardProps {
  list: readonly RuleSuggestion[];
  client: RulesClient;
  t: Translate;
  locale: string;
  /**
   * Sets data-fresh on the section, which is left out when this is false. The cards inside are
   * given fresh whatever it says, as they first appear when the digest is unfolded.
   */
  fresh: boolean;
}

export function DigestCard({ list, client, t, locale, fresh }: DigestCardProps): ReactNode {
  // Folded again at each mount. Once open it stays so, because the only button that sets it gives
  // way to the suggestions.
  const [isOpen, setOpen] = useState(false);
  // Gets the whole list whether or not the digest is open, so it doesn't wait for the button
  // below.
  useMarkShown(null, list);
  return (
    <section className="ru-card" data-testid="rule-digest" data-fresh={fresh || undefined}>
      <p className="ru-quiet">
        <Eye size={14} aria-hidden="true" /> {t('teammate.w3.ruleux.digest.eye')}
      </p>
      <h3>{counted({ t, locale }, 'teammate.w3.ruleux.digest.title', list.length)}</h3>
      {isOpen ? (
        list.map((suggestion) => (
          <SuggestionCard
            key={suggestion.id}
            suggestion={suggestion}
            client={client}
            t={t}
            locale={locale}
            fresh
          />
        ))
      ) : (
        <Button look="outline" onClick={() => setOpen(true)}>
          {t('teammate.w3.ruleux.digest.open')}
        </Button>
      )}
    </section>
  );
}
