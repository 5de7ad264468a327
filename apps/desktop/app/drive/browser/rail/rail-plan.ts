// Which places the drive's rail leads to, in which groups.

export type RailPlace =
  | 'home'
  | 'chat'
  | 'files'
  | 'recent'
  | 'shared'
  | 'teammate'
  | 'starred'
  | 'published'
  | 'responses'
  | 'announcements'
  | 'trash'
  | 'analytics';

export type RailMode = 'files' | 'data' | 'chat';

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
    { id: 'yours', places: [chat ? 'chat' : 'home', 'files', 'shared', 'teammate', 'starred'] },
    { id: 'web', places: ['published', 'responses'] },
    workspaceGroup(hasAudience),
  ];
}

/** The places of one mode; none for a mode that is a place itself. */
export function modePlan(mode: string, { hasAudience }: RailFlags): RailPlanGroup[] {
  if (mode === 'data') return [{ id: 'yours', places: ['responses', 'analytics'] }];
  if (mode !== 'files') return [];
  return [
    { id: 'yours', places: ['files', 'shared', 'teammate', 'starred'] },
    { id: 'web', places: ['published'] },
    workspaceGroup(hasAudience),
  ];
}

/** The mode that a destination belongs to. */
export function modeOf(dest: string | null): RailMode {
  if (dest === 'chat') return 'chat';
  return dest === 'data' || dest === 'responses' || dest === 'analytics' ? 'data' : 'files';
}

/**
 * What the rail shows of a plan: the places that are offered, with the home before the files and the recent pages after them.
 * The figures stand beside what is published as long as they have no mode of their own.
 */
export function offeredPlan(groups: readonly RailPlanGroup[], offered: readonly string[]): RailPlanGroup[] {
  const withNear = (place: RailPlace): RailPlace[] => {
    if (place === 'files') return ['home', place, 'recent'];
    return place === 'published' && !offered.includes('data') ? [place, 'analytics'] : [place];
  };
  return groups
    .map(({ id, places }) => ({
      id,
      places: [...new Set(places.flatMap(withNear))].filter((place) => offered.includes(place)),
    }))
    .filter(({ places }) => places.length > 0);
}

function workspaceGroup(hasAudience: boolean): RailPlanGroup {
  return { id: 'workspace', places: hasAudience ? ['announcements', 'trash'] : ['trash'] };
}
