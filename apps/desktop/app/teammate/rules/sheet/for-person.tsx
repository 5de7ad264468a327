// What one person gets without asking, wherever that person is looked at.
import { type ReactNode, useState } from 'react';
import { useStore } from '../../../core/store.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { firstOf } from '../../thread/people/names.ts';
import { rulesNames } from '../client/rules-names.ts';
import { grantNames } from '../lines/groups.ts';
import { useRememberState } from '../pieces/follow-rules.ts';
import { RememberStyle } from '../pieces/remember-style.tsx';
import { teamSwitchStore } from '../team-switch/team-switch-store.ts';
import { GrantRow } from './grant-row.tsx';
import { isGrantTo } from './grant-to.ts';
import { withoutAskingSheet } from './sheet-store.ts';
import { useSeenRules } from './use-seen-rules.ts';

export interface WithoutAskingForPersonProps {
  t: Translate;
  locale: string;
  personId: string;
  name: string;
}

export function WithoutAskingForPerson(props: WithoutAskingForPersonProps): ReactNode {
  const { t, locale, personId, name } = props;
  const { rules, auto } = useRememberState();
  const { teams } = useStore(teamSwitchStore);
  const [said, announce] = useState('');
  const shown = useSeenRules(rules.filter((rule) => isGrantTo(rule, personId)));
  if (shown.length === 0) return null;
  const names = grantNames(rulesNames(), teams);
  return (
    <section className="ru-person" data-testid="for-person">
      <RememberStyle />
      <p className="ds-hidden-text" role="status">
        {said}
      </p>
      <h3>{t('teammate.remember.person.title', { name: firstOf(name) })}</h3>
      <ul className="ru-rows">
        {shown.map((r, index) => (
          <GrantRow
            key={r.id}
            r={r}
            names={names}
            auto={auto}
            t={t}
            locale={locale}
            isFocused={false}
            index={index}
            announce={announce}
          />
        ))}
      </ul>
      <button type="button" className="ru-link" onClick={() => withoutAskingSheet.open(null)}>
        {t('teammate.remember.list.seeAll')}
      </button>
    </section>
  );
}
