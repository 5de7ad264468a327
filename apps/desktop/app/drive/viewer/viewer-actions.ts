// What a person can do with a file from the viewer's bar, in the order of the bar.
import type { FileKind } from '#shared/files/file-kind.ts';

/** A way from the file to a page or a text that can be edited. */
export type ViewerDoor = 'edit-source' | 'open-sheet' | 'open-doc' | 'convert-page';

export interface ViewerActionInput {
  kind: FileKind;
  /** The person may write where the file lies. */
  canEdit: boolean;
  /** What the viewer's host can do. */
  has: Partial<
    Record<'openDoc' | 'openSheet' | 'editSource' | 'convert' | 'publish' | 'share' | 'askAi', boolean>
  >;
  /** The file only serves pages. */
  supportingFile?: boolean;
  /** "page": the file can be rewritten as a page. */
  rewriteAs?: 'page';
  /** The body shows the primary action itself. */
  bodyOwnsPrimary?: boolean;
}

export interface ViewerAction {
  id: 'download' | 'share' | 'publish' | 'ask-ai' | ViewerDoor;
  variant: 'primary' | 'ghost' | 'ai';
  /** The button may shrink to its icon on a narrow bar. */
  collapse: boolean;
}

export function doorsFor({ kind, canEdit, has, supportingFile, rewriteAs }: ViewerActionInput): ViewerDoor[] {
  const doors: ViewerDoor[] = [];
  if (kind === 'text' && has.editSource && !supportingFile) doors.push('edit-source');
  if (!canEdit) return doors;
  if ((kind === 'sheet' || kind === 'sheet-data') && has.openSheet) doors.push('open-sheet');
  if ((kind === 'doc' || kind === 'pdf') && has.openDoc) doors.push('open-doc');
  if (has.convert && rewriteAs === 'page' && kind !== 'text') doors.push('convert-page');
  return doors;
}

export function viewerActions(input: ViewerActionInput): ViewerAction[] {
  const { kind, has, supportingFile, bodyOwnsPrimary } = input;
  const doors = doorsFor(input);
  const door = DOORS_BY_WEIGHT.find((id) => doors.includes(id));
  const primary = door ?? (has.publish ? 'publish' : 'download');

  const ids: ViewerAction['id'][] = ['download'];
  if (has.share) ids.push('share');
  if (has.publish) ids.push('publish');
  if (has.askAi && AI_READS.has(kind) && !supportingFile) ids.push('ask-ai');
  ids.push(...doors.filter((id) => id !== door));
  if (door) ids.push(door);

  return ids.map((id) => {
    if (id === primary && !bodyOwnsPrimary) return { id, variant: 'primary', collapse: false };
    return { id, variant: id === 'convert-page' ? 'ai' : 'ghost', collapse: true };
  });
}

const DOORS_BY_WEIGHT: readonly ViewerDoor[] = ['open-doc', 'open-sheet', 'edit-source', 'convert-page'];

const AI_READS: ReadonlySet<FileKind> = new Set([
  'page',
  'doc',
  'sheet',
  'sheet-data',
  'slides',
  'image',
  'pdf',
  'text',
]);
