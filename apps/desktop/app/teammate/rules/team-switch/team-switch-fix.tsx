// A team that lets nothing go without asking keeps every rule that sends to it waiting: the screens say so, and let whoever runs
// the team change it.
import type { ReactNode } from 'react';
import type { Translate } from '../../../core/words/translate.ts';
import type { TeamAutoState } from '../words/team-state.ts';
import { type AllowTeam, useAllowTeam } from './use-allow-team.ts';

/**
 * Tells that a team holds back sending without asking, and offers the switch to those who may
 * change it. TeamSwitchFix owns the useAllowTeam state and hands it to TeamOffNote, which draws
 * the note and the button. Once turning on succeeds, the confirmation takes the note's place.
 */
export interface TeamSwitchFixProps {
  st: TeamAutoState;
  t: Translate;
  /** For the log. */
  where: string;
}

export function TeamSwitchFix({ st, t, where }: TeamSwitchFixProps): ReactNode {
  const allow = useAllowTeam(where);
  const { allowed } = allow;
  // Checked before st, so the confirmation shows whether or not st has caught up with the change.
  if (allowed) {
    return (
      <p className="ru-note" role="status">
        {t('teammate.w3.ruleux.team.allowed', { team: allowed })}
      </p>
    );
  }
  return st.kind === 'off' && <TeamOffNote st={st} t={t} allow={allow} />;
}

export interface TeamOffNoteProps extends Pick<TeamSwitchFixProps, 't'> {
  st: Extract<TeamAutoState, { kind: 'off' }>;
  allow: AllowTeam;
  /**
   * Called only after turnOn resolved to true; a refused or failed try shows up through failed
   * instead.
   */
  onAllowed?(teamName: string): void;
}

export function TeamOffNote({ st, t, allow, onAllowed }: TeamOffNoteProps): ReactNode {
  const { teamId, teamName, canChange } = st;
  // The button needs both: canChange is about this team, can says that there is a function to call
  // at all.
  const { turnOn, busy, failed, can } = allow;
  return (
    <div className="ru-note" data-waits="">
      <span>{teamOffWords(t, st)}</span>
      {canChange && can && (
        <button
          type="button"
          className="ru-link"
          disabled={busy}
          onClick={async () => (await turnOn(teamId, teamName)) && onAllowed?.(teamName)}
        >
          {t('teammate.w3.ruleux.team.allow')}
        </button>
      )}
      {failed && <p role="status">{t('teammate.w3.ruleux.error')}</p>}
    </div>
  );
}

function teamOffWords(t: Translate, st: Extract<TeamAutoState, { kind: 'off' }>): string {
  const key = st.canChange ? 'teammate.w3.ruleux.team.off' : 'teammate.w3.ruleux.team.offAsk';
  return t(key, { team: st.teamName });
}
