// Which places the drive's rail leads to, in which groups.

export type RailPlace =
  | 'home'
  | 'chat'
  | 'files'
  | 'shared'
  | 'starred'
  | 'published'
  | 'responses'
  | 'announcements'
  | 'trash'
  | 'analytics';

export interface RailPlanGroup {
  id: 'yours' | 'web' | 'workspace';
  places: RailPlace[];
}

export interface RailFlags {
  /** The person has the chat. */
  chat: boolean;
  /** The workspace has somebody to announce things to. */
  hasAudience: boolean;
}

export function railPlan({ chat, hasAudience }: RailFlags): RailPlanGroup[] {
  return [
    { id: 'yours', places: [chat ? 'chat' : 'home', 'files', 'shared', 'starred'] },
    { id: 'web', places: ['published', 'responses'] },
    workspaceGroup(hasAudience),
  ];
}

/** The places of one mode; none for a mode that is a place itself. */
export function modePlan(mode: string, { hasAudience }: RailFlags): RailPlanGroup[] {
  if (mode === 'data') return [{ id: 'yours', places: ['responses', 'analytics'] }];
  if (mode !== 'files') return [];
  return [
    { id: 'yours', places: ['files', 'shared', 'starred'] },
    { id: 'web', places: ['published'] },
    workspaceGroup(hasAudience),
  ];
}

function workspaceGroup(hasAudience: boolean): RailPlanGroup {
  return { id: 'workspace', places: hasAudience ? ['announcements', 'trash'] : ['trash'] };
}
