// Under a file that went by itself: why it did, with the way to the grant.
import type { ReactNode } from 'react';
import { useStore } from '../../../core/store.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { rulesNames } from '../client/rules-names.ts';
import type { AutoSend, RuleGrant, StandingRule } from '../client/types.ts';
import { grantNames } from '../lines/groups.ts';
import { withoutAskingSheet } from '../sheet/sheet-store.ts';
import { teamSwitchStore } from '../team-switch/team-switch-store.ts';
import { noticeSentence } from './notice.ts';

export interface GrantNoticeWordsProps {
  /**
   * Whoever renders this must have made sure that the rule has a grant, as it is read below
   * without a check.
   */
  rule: StandingRule & { grant: RuleGrant };
  entry: AutoSend;
  t: Translate;
}

export function GrantNoticeWords({ rule, entry, t }: GrantNoticeWordsProps): ReactNode {
  const { teams } = useStore(teamSwitchStore);
  // Team names come from the store's state, the other names from `rulesNames()`, called anew at
  // each render.
  const { lead, because } = noticeSentence(t, rule.grant, entry, grantNames(rulesNames(), teams));
  // Only the reason is a button, and it opens the sheet at this very rule. The explicit space
  // keeps the two apart, since JSX drops line breaks.
  return (
    <>
      {lead}{' '}
      <button type="button" className="ru-link" onClick={() => withoutAskingSheet.open(rule.id)}>
        {because}
      </button>
    </>
  );
}
