// Above the field of a thread: what the person lets go here without asking waits for their team.
import { type ReactNode, useEffect } from 'react';
import { useStore } from '../../../core/store.ts';
import type { SlotProps } from '../../thread/extensions/extension.ts';
import type { TeammateThread } from '../../thread/view-model/thread.ts';
import { noteEnv } from '../cards/last-env.ts';
import type { StandingRule } from '../client/types.ts';
import { useRules } from '../pieces/follow-rules.ts';
import { RememberStyle } from '../pieces/remember-style.tsx';
import { ComposerAutoWait } from '../team-switch/composer-auto-wait.tsx';
import { teamSwitchStore } from '../team-switch/team-switch-store.ts';
import { autoFolders, teamAutoState } from '../words/team-state.ts';

/**
 * Shows something only when three things meet: the team's state is 'off', the thread is with a
 * person or a team, and a folder or a rule waits.
 */
export function ComposerWait({ env }: SlotProps): ReactNode {
  const { t, th, tm, host, openSheet } = env;
  const { rules } = useRules();
  const { teams, currentId } = useStore(teamSwitchStore);
  // Stands before the early returns, since React needs the same hooks to run in the same order at
  // each render.
  useEffect(() => noteEnv(env), [env]);
  const st = teamAutoState(teams, currentId);
  if (st.kind !== 'off') return null;
  // A waiting folder is enough by itself, whoever the thread is with; the rules are searched only
  // without one.
  const isFolderWaiting = autoFolders(tm.state.folders, teams, st.teamId).waiting !== null;
  const isOthers = th.kind === 'person' || th.kind === 'team';
  if (!isOthers || !(isFolderWaiting || rules.some((rule) => sendsHere(rule, th)))) return null;
  return (
    <>
      <RememberStyle />
      <ComposerAutoWait
        st={st}
        t={t}
        {...(host.caps.shareFolders && { onOpenSharing: () => openSheet('share') })}
      />
    </>
  );
}

/** The rule sends to whoever the thread is with. */
function sendsHere({ on, effect, who }: StandingRule, { kind, userId }: TeammateThread): boolean {
  // A rule for the team counts in threads with a person and with a team. One for named people
  // counts only in a person's own thread: a rule for Ben shows nothing in a team's thread. Rules
  // for 'anyone' or a firm never count here.
  if (!on || effect !== 'auto') return false;
  return who.kind === 'team' || (kind === 'person' && who.kind === 'people' && who.ids.includes(userId ?? ''));
}
