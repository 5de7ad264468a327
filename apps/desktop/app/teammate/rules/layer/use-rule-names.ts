// Keeps current what rules are read and shown with: the names that the model knows, and the switches of the teams.
import { useEffect } from 'react';
import { useTeamSwitch } from '../../summon/folders/sharing/team-switch.ts';
import type { LayerProps } from '../../thread/extensions/extension.ts';
import { setRulesNames } from '../client/rules-names.ts';
import { teamSwitchStore } from '../team-switch/team-switch-store.ts';
import { ruleuxCtx } from './rule-context.ts';

export function useRuleNames({ tm, conn, host }: Pick<LayerProps, 'tm' | 'conn' | 'host'>): void {
  const { people, folders, workspaces } = tm.state;
  const { list } = conn;
  const teamSwitch = useTeamSwitch(tm, host);
  useEffect(
    () => setRulesNames(ruleuxCtx({ state: { people, folders, workspaces } }, { list })),
    [people, folders, workspaces, list],
  );
  useEffect(() => teamSwitchStore.set(teamSwitch), [teamSwitch]);
}
