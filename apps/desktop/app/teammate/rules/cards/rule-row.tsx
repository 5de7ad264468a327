// What was said is a rule now. One that sends waits for as long as its team lets nothing go without asking.
import { type ReactNode, useState } from 'react';
import { useStore } from '../../../core/store.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { SaidItem } from '../said/said-store.ts';
import { TeamOffNote } from '../team-switch/team-switch-fix.tsx';
import { teamSwitchStore } from '../team-switch/team-switch-store.ts';
import { useAllowTeam } from '../team-switch/use-allow-team.ts';
import { type TeamAutoState, teamAutoState } from '../words/team-state.ts';
import { KeptRules } from './kept-rules.tsx';

export interface RuleRowProps {
  item: SaidItem;
  t: Translate;
  locale: string;
  fresh: boolean;
  /** Leads to who may ask for which folder: no rule changes that. */
  onOpenShare?: (() => void) | undefined;
}

/**
 * Picks one of two cards. Only a rule with an 'auto' draft asks for the team's state; for the
 * others state is null, so a rule that only holds never waits here.
 */
export function RuleRow(props: RuleRowProps): ReactNode {
  const { drafts } = props.item;
  const { teams, currentId } = useStore(teamSwitchStore);
  // The team name that WaitingRow hands back once its switch is allowed. It is kept here and not
  // in WaitingRow, which goes away at that moment. A name that is set outweighs the store: the row
  // moves on even while the store still says 'off'.
  const [allowed, setAllowed] = useState<string | null>(null);
  const sends = drafts.some(({ effect }) => effect === 'auto');
  const state = sends ? teamAutoState(teams, currentId) : null;
  return state?.kind === 'off' && allowed === null ? (
    <WaitingRow {...props} state={state} onAllowed={setAllowed} />
  ) : (
    <OnRow {...props} allowed={allowed} sends={sends} />
  );
}

/**
 * The note names the team only if it was allowed from this very row. A rule that was on from the
 * start has allowed at null and shows no note.
 */
function OnRow(props: RuleRowProps & { allowed: string | null; sends: boolean }): ReactNode {
  const { item, t, locale, fresh, onOpenShare, allowed, sends } = props;
  return (
    <section className="ru-card" data-testid="rule-card" data-state="confirmed" data-fresh={fresh || undefined}>
      <KeptRules ids={item.ruleIds ?? []} t={t} locale={locale} />
      {allowed && (
        <p className="ru-note" role="status">
          {t('teammate.w3.ruleux.team.allowed', { team: allowed })}
        </p>
      )}
      {sends && onOpenShare && (
        <button type="button" className="ru-link" onClick={onOpenShare}>
          {t('teammate.w3.ruleux.card.whoCanAsk')}
        </button>
      )}
    </section>
  );
}

interface WaitingRowProps extends RuleRowProps {
  /**
   * Narrowed to 'off', so this row can't be drawn for a team that lets rules send.
   */
  state: Extract<TeamAutoState, { kind: 'off' }>;
  onAllowed(team: string): void;
}

function WaitingRow({ item, t, locale, fresh, state, onAllowed }: WaitingRowProps): ReactNode {
  const allow = useAllowTeam('rule-row');
  return (
    <section className="ru-card" data-testid="rule-card" data-state="waiting" data-fresh={fresh || undefined}>
      <KeptRules ids={item.ruleIds ?? []} t={t} locale={locale} />
      <TeamOffNote st={state} t={t} allow={allow} onAllowed={onAllowed} />
    </section>
  );
}
