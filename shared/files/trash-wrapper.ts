// What was deleted lies in a wrapper directly under `<workspace>/.trash`: "u-", the id of the person who deleted it,
// "-", a time stamp, "-", and the first segment of the path that the item had.
//   ws/A/B/c.html, deleted by person 7 at 99:  ws/.trash/u-7-99-A/B/c.html

export const TRASH_FOLDER = '.trash';

export interface TrashRestoreTarget {
  /** The path of the entry to take out of the trash. */
  trashKey: string;
  /** The drive path that it goes back to. */
  originalPath: string;
}

/** A person's id is a UUID, or has no "-". */
const WRAPPER = /^u-(?:[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}|[^-]+)-(\d+)-(.+)$/i;

/** The original first segment in a wrapper's name. A name of another form stays as it is. */
export function stripTrashWrapper(wrapper: string): string {
  return WRAPPER.exec(wrapper)?.[2] ?? wrapper;
}

/** When the wrapper was made: larger is newer; 0 for a name of another form. */
export function trashedAt(wrapper: string): number {
  return Number(WRAPPER.exec(wrapper)?.[1] ?? 0);
}

/** Where an item of this path below the workspace lies once `person` has deleted it. */
export function placeInTrash(rel: string, person: string, time: number): string {
  return `${TRASH_FOLDER}/u-${person}-${time}-${rel}`;
}

/** Whether a path below the workspace is its trash, or leads into it. */
export function isInTrash(rel: string): boolean {
  return `${rel}/`.startsWith(`${TRASH_FOLDER}/`);
}

/** The path below the workspace that an item had before it was deleted; any other item's own. */
export function placeBeforeTrash(rel: string): string {
  if (!isInTrash(rel)) return rel;
  const [, wrapper = '', ...rest] = rel.split('/');
  return [stripTrashWrapper(wrapper), ...rest].join('/');
}

/** Where an item of the trash goes back to, or null for a path that is in no trash. */
export function parseTrashRestore(path: string): TrashRestoreTarget | null {
  const pieces = path.split('/');
  const [workspace] = pieces;
  const trash = pieces.indexOf(TRASH_FOLDER);
  const wrapper = pieces[trash + 1];
  if (!workspace || trash === -1 || !wrapper) return null;
  const rest = pieces.slice(trash + 2).join('/');
  const place = `${workspace}/${stripTrashWrapper(wrapper)}`;
  return rest
    ? { trashKey: path, originalPath: `${place}/${rest}` }
    : { trashKey: pieces.slice(0, trash + 2).join('/'), originalPath: place };
}
