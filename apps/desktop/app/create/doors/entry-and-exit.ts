// Where the person was when a create flow began, and where they are when it has ended.

export type CreateEntry = { kind: 'feed' } | ({ wsId: string } & ({ kind: 'hub' } | PlaceInWorkspace));

export type CreateExit = { kind: 'feed' | 'hub' } | { kind: 'folder'; path: string } | PlaceInWorkspace;

type PlaceInWorkspace = { kind: 'folderHub' | 'file'; path: string } | ({ kind: 'drive' } & DrivePlace);

interface DrivePlace {
  dest: string;
  /** The folder shown; only "files" has one. */
  at: string | null;
}

export interface PlaceAtEntry {
  fromFeed?: boolean;
  wsId?: string | null;
  mainPageOpen?: boolean;
  folderHubPath?: string | null;
  filePath?: string | null;
  dest?: string | null;
  at?: string | null;
}

export function captureCreateEntry(now: PlaceAtEntry): CreateEntry | null {
  const { wsId, folderHubPath, filePath, dest, at = null } = now;
  if (now.fromFeed) return { kind: 'feed' };
  if (!wsId) return null;
  if (now.mainPageOpen) return { kind: 'hub', wsId };
  if (folderHubPath) return { kind: 'folderHub', wsId, path: folderHubPath };
  if (filePath) return { kind: 'file', wsId, path: filePath };
  return dest ? { kind: 'drive', wsId, dest, at: dest === 'files' ? at : null } : { kind: 'hub', wsId };
}

/** At what was built; else back where the flow began, as long as that lies in the active workspace. */
export function resolveCreateExit(end: {
  finished: boolean;
  buildFolder?: string | null;
  entry: CreateEntry | null;
  activeWsId?: string | null;
}): CreateExit {
  const { finished, buildFolder, entry, activeWsId } = end;
  if (finished && buildFolder) return { kind: 'folder', path: buildFolder };
  if (entry?.kind === 'feed') return entry;
  if (!entry || entry.wsId !== activeWsId) return { kind: 'hub' };
  const { wsId: _, ...place } = entry;
  return place;
}

/** The place in the drive to go back to, when the flow began there. */
export function resolveCreateReturn(entry: CreateEntry | null, activeWsId?: string | null): DrivePlace | null {
  const exit = resolveCreateExit({ finished: false, entry, activeWsId });
  return exit.kind === 'drive' ? { dest: exit.dest, at: exit.at } : null;
}
