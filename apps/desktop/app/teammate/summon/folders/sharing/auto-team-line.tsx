// Says that a team lets nothing go without asking, and lets whoever may change that.
import type { ReactNode } from 'react';
import { Button } from '../../../../core/kit/controls/button.tsx';
import type { Translate } from '../../../../core/words/translate.ts';
import { useAllowTeam } from '../../../rules/team-switch/use-allow-team.ts';
import type { TeamAuto, TeamSwitchState } from './team-switch.ts';

export interface AutoTeamLineProps {
  t: Translate;
  auto: TeamAuto;
  teamSwitch: Pick<TeamSwitchState, 'allow'>;
  where: string;
  /** With the button that turns it on. */
  control?: boolean;
}

/**
 * What `useAllowTeam` reports goes before `auto`. Once `allowed` holds a team's name, the
 * confirmation stays on screen even when `auto` is no longer "off"; checked the other way round,
 * it would vanish with the very change it confirms.
 */
export function AutoTeamLine({ t, auto, teamSwitch, where, control = true }: AutoTeamLineProps): ReactNode {
  const { turnOn, allowed, busy, failed, can } = useAllowTeam(where, teamSwitch);
  if (allowed) {
    return (
      <p className="fo-note" role="status">
        {t('teammate.share.auto.allowed', { team: allowed })}
      </p>
    );
  }
  // From here on `auto` has the team's fields. The text depends on `canChange` alone, while the
  // button also needs `control` and `can`.
  if (auto.kind !== 'off') return null;
  const { teamId, teamName: team, canChange } = auto;
  return (
    <div className="fo-note">
      {t(canChange ? 'teammate.share.auto.offAdmin' : 'teammate.share.auto.offMember', { team })}{' '}
      {control && canChange && can && (
        <Button className="tt-link" disabled={busy} onClick={() => void turnOn(teamId, team)}>
          {t('teammate.share.auto.turnOn')}
        </Button>
      )}
      {failed && <p role="status">{t('teammate.w3.ruleux.error')}</p>}
    </div>
  );
}
