// The tabs of the workspace settings, and the open one in the address.
import { addressQuery, queryText, replaceAddress } from '../../core/address/address-bar.ts';
import { createLogger } from '../../core/log/logger.ts';
import type { WorkspaceRights } from '../rights.ts';

export type SettingsTab = 'general' | 'members' | 'access' | 'danger';

const log = createLogger('ws-settings');
const PARAM = 'wsSettings';

/** Those in which the person finds something. */
export function settingsTabs(rights: WorkspaceRights): SettingsTab[] {
  return [
    'general',
    ...(rights.seeMembers ? (['members'] as const) : []),
    ...(rights.invite ? (['access'] as const) : []),
    ...(rights.leave || rights.resetFiles || rights.remove ? (['danger'] as const) : []),
  ];
}

/** A tab that the person doesn't have opens the first one. */
export function tabAsked(asked: string | undefined, tabs: readonly SettingsTab[]): SettingsTab {
  return tabs.find((tab) => tab === asked?.toLowerCase()) ?? 'general';
}

/** Back never steps through the tabs. */
export function writeWsTabParam(tab: string): void {
  const params = addressQuery();
  if (params.get(PARAM) === tab) return;
  params.set(PARAM, tab);
  replaceAddress(location.pathname + queryText(params) + location.hash);
  if (addressQuery().get(PARAM) !== tab) log.warn('[ws-settings] could not reflect the tab in the URL');
}
