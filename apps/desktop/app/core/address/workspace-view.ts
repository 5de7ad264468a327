// What a workspace's own address, `/app/<token>/?view=…`, asks for and what it shows.
import { readQuery } from './address-bar.ts';

/** The views of the drive. */
export const DRIVE_DESTS = [
  'files',
  'recent',
  'starred',
  'shared',
  'published',
  'trash',
  'chat',
  'data',
  'responses',
  'announcements',
  'analytics',
] as const;

export type DriveDest = (typeof DRIVE_DESTS)[number];

export function isDriveDest(view: string | null): view is DriveDest {
  return (DRIVE_DESTS as readonly (string | null)[]).includes(view);
}

export type WorkspaceView =
  | { kind: 'drive'; wsToken: string; drive: DriveDest }
  | { kind: 'create' | 'mainpage'; wsToken: string; explicitMainpage: boolean };

export interface WorkspaceSurface {
  /** The workspace's main page is shown. */
  hub: boolean;
  /** The composer is open over it. */
  createOverlay: boolean;
  drive?: DriveDest;
}

/** Null for the address of an item inside a workspace, and for every address outside of one. */
export function classifyWorkspaceView(pathname: string, query: string): WorkspaceView | null {
  const wsToken = /^\/app\/([^/]+)\/?$/.exec(pathname)?.[1];
  if (!wsToken) return null;
  const params = readQuery(query);
  const view = params.get('view');
  if (isDriveDest(view)) return { kind: 'drive', wsToken, drive: view };
  const kind = view === 'create' || params.has('onboarding') ? 'create' : 'mainpage';
  return { kind, wsToken, explicitMainpage: view === 'mainpage' };
}

export function resolveWsSurface(pathname: string, query: string): WorkspaceSurface | null {
  const view = classifyWorkspaceView(pathname, query);
  if (!view) return null;
  if (view.kind === 'drive') return { hub: false, createOverlay: false, drive: view.drive };
  if (view.kind === 'create') {
    const composing = !readQuery(query).has('onboarding');
    return { hub: composing, createOverlay: composing };
  }
  if (view.explicitMainpage) return { hub: true, createOverlay: false };
  return { hub: false, createOverlay: false, drive: 'files' };
}
