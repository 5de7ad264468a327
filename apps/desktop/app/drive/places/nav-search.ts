// What the query of an address keeps when the person goes to another place in the application.
import { isCreateSessionId } from '../../core/address/create-session-address.ts';

/** They open the settings of the person and of the workspace. */
export const SETTINGS_PARAMS = ['settings', 'wsSettings'];
/** They carry the onboarding and the create flow. */
export const FLOW_PARAMS = ['onboarding', 'site', 'category', 'template_ids', 'step'];
/** They say what of a workspace or a page is shown. */
export const WS_VIEW_PARAMS = [
  'view',
  'at',
  'slide',
  'comment',
  'responses',
  'responsesTab',
  'response',
  'scope',
];
/** The create session that is going on. */
export const SESSION_PARAM = 'cs';

export interface Navigation {
  /** "file", "ws-view" or another place, which keeps the flow. */
  surface: string;
  currentSearch: string;
  activeGenCs?: string | null;
}

/** "?" and the query of the new place, or nothing. */
export function computeNavSearch({ surface, currentSearch, activeGenCs }: Navigation): string {
  const params = new URLSearchParams(currentSearch);
  const left = [
    ...SETTINGS_PARAMS,
    ...(surface === 'file' || surface === 'ws-view' ? FLOW_PARAMS : []),
    ...(surface === 'file' ? WS_VIEW_PARAMS : []),
  ];
  for (const name of left) params.delete(name);
  if (activeGenCs && isCreateSessionId(activeGenCs)) params.set(SESSION_PARAM, activeGenCs);
  else params.delete(SESSION_PARAM);
  const query = params.toString();
  return query && `?${query}`;
}

/** The search of the public feed; "/" shows it unless its query names a place in a workspace. */
export function isSearchHomePath(pathname: string, search: string): boolean {
  const path = pathname.replace(/\/+$/, '') || '/';
  if (path !== '/') return path === '/feed';
  const params = new URLSearchParams(search);
  return !['ws', 'file', 'folder'].some((name) => params.has(name));
}
