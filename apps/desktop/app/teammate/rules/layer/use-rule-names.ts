// Keeps current what rules are read and shown with: the names that the model knows, and the switches of the teams.
import { useEffect } from 'react';
import { useTeamSwitch } from '../../summon/folders/sharing/team-switch.ts';
import type { LayerProps } from '../../thread/extensions/extension.ts';
import { rulesClient, rulesStore } from '../client/rules-client.ts';
import { rulesNames, setRulesNames } from '../client/rules-names.ts';
import { teamSwitchStore } from '../team-switch/team-switch-store.ts';
import { knownElsewhere, ruleuxCtx } from './rule-context.ts';

export function useRuleNames({ tm, conn, host }: Pick<LayerProps, 'tm' | 'conn' | 'host'>): void {
  const { people, folders, workspaces, received, sent } = tm.state;
  const { list } = conn;
  const teamSwitch = useTeamSwitch(tm, host);
  useEffect(() => {
    const before = rulesNames();
    const others = knownElsewhere(before, { people, received, sent });
    const names = { ...ruleuxCtx({ state: { people, folders, workspaces } }, { list }), others };
    setRulesNames(names);
    // What was read before is shown with the names of that time.
    const hasChanged = JSON.stringify(names) !== JSON.stringify(before);
    if (hasChanged && rulesClient().kind !== 'none') void rulesStore().refresh();
  }, [people, folders, workspaces, received, sent, list]);
  useEffect(() => teamSwitchStore.set(teamSwitch), [teamSwitch]);
  // What is suggested depends on the files that were read.
  const isRead = !folders.some(({ indexing }) => indexing);
  useEffect(() => {
    if (isRead && rulesClient().kind !== 'none') void rulesStore().refresh();
  }, [isRead]);
}
