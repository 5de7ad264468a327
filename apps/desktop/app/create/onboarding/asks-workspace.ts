// When somebody has to say where something new belongs.

export interface AskedFrom {
  /** "feed", or the application itself. */
  origin: 'feed' | 'app';
  /** In how many workspaces the person may make something. */
  workspaces: number;
  /** They are in one now. */
  isInOne: boolean;
}

/** Whoever comes from the feed has chosen none yet. */
export function asksWorkspace({ origin, workspaces, isInOne }: AskedFrom): boolean {
  return !isInOne || (origin === 'feed' && workspaces > 1);
}
