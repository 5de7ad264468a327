// In the sheet: a field in which rules are said, and under it those that were.
import { type ReactNode, useEffect } from 'react';
import { useStore } from '../../../core/store.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { firstOf } from '../../thread/people/names.ts';
import { RuleCard } from '../cards/rule-card.tsx';
import { rulesClient } from '../client/rules-client.ts';
import { rulesNames } from '../client/rules-names.ts';
import type { RuleContext } from '../reading/rule-draft.ts';
import { ruleExample } from '../said/rule-example.ts';
import { saidStore, WITHOUT_ASKING_KEY } from '../said/said-store.ts';
import { SayBox } from '../said/say-box.tsx';

export interface WithoutAskingSayProps {
  t: Translate;
  locale: string;
  /** Files are shown by their pictures. */
  thumbs: boolean;
}

export function WithoutAskingSay({ t, locale, thumbs }: WithoutAskingSayProps): ReactNode {
  const said = useStore(saidStore);
  // The next time, they stand in the list.
  useEffect(() => forgetConfirmed, []);
  const ctx = rulesNames();
  const client = rulesClient();
  return (
    <section className="ru-saying">
      {client.kind !== 'none' && (
        <SayBox
          threadKey={WITHOUT_ASKING_KEY}
          ctx={ctx}
          label={t('teammate.remember.list.sayLabel')}
          placeholder={ruleExample(locale, 'teammate.remember.list.sayPlaceholder', { name: somebody(ctx, t) })}
        />
      )}
      {/* What was said last stands right below the field. */}
      {said
        .filter(({ threadKey, state }) => threadKey === WITHOUT_ASKING_KEY && state !== 'dropped')
        .toReversed()
        .map((item) => (
          <RuleCard
            key={item.id}
            item={item}
            client={client}
            t={t}
            locale={locale}
            ctx={ctx}
            thumbs={thumbs}
            fresh
          />
        ))}
    </section>
  );
}

/** For the example. */
function somebody({ people = [] }: RuleContext, t: Translate): string {
  const [first] = people;
  return first ? firstOf(first.name) : t('teammate.remember.list.myTeam');
}

function forgetConfirmed(): void {
  for (const { id, threadKey, state } of saidStore.get()) {
    if (threadKey === WITHOUT_ASKING_KEY && state === 'confirmed') saidStore.update(id, { state: 'dropped' });
  }
}
