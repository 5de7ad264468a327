// Which files of a copy that came back differ, and which of them have changed here as well.

export interface FileChange {
  path: string;
  kind: 'added' | 'changed' | 'removed' | 'conflict';
}

/** Path to digest. */
type Version = Readonly<Record<string, string>>;

export function mergeFiles(base: Version, mine: Version, theirs: Version): FileChange[] {
  const at = (version: Version, path: string) => (Object.hasOwn(version, path) ? version[path] : undefined);
  const came = Object.keys(theirs).flatMap((path): FileChange[] => {
    const [old, own, next] = [at(base, path), at(mine, path), at(theirs, path)];
    if (old === undefined && own === undefined) return [{ path, kind: 'added' }];
    if (old === undefined || own === undefined || next === old || next === own) return [];
    return [{ path, kind: own === old ? 'changed' : 'conflict' }];
  });
  const went = Object.keys(base).flatMap((path): FileChange[] => {
    const own = at(mine, path);
    if (at(theirs, path) !== undefined || own === undefined) return [];
    return [{ path, kind: own === at(base, path) ? 'removed' : 'conflict' }];
  });
  return [...came, ...went];
}
