// The sheet in which the person chooses where what they picked in the drive goes.
import { type ReactNode, useMemo, useState } from 'react';
import type { Translate } from '../../core/words/translate.ts';
import { type DestinationNode, type DestinationPlace, moveDestinations } from '../files/move/destinations.ts';
import { folderMaker, MoveSheet } from '../files/move/move-sheet.tsx';
import { moveTargetFor } from '../files/move/move-target.ts';
import type { DriveItem } from '../model/drive-item.ts';
import type { DriveTreeInput } from '../model/listings.ts';
import { folderAround, folderListedAs, folderPlaces } from '../model/page-folder.ts';
import { driveItemName } from '../model/page-names.ts';

export interface MovePickHost {
  workspaceName: string;
  /** The workspaces that folders can go to, this one among them. */
  transferWorkspaces?: readonly { slug: string; name: string }[];
  onSearchTransferFolders?(
    query: string,
    signal: AbortSignal,
    workspaceSlug: string,
  ): Promise<readonly DestinationNode[]>;
  onTransferMany?(
    folders: Pick<DriveItem, 'path' | 'name'>[],
    mode: 'move',
    workspaceSlug: string,
    target: DestinationPlace,
  ): void;
  onMove(source: string, targetFolder: string, options?: { confirm?: boolean }): void;
  /** Answers the path of the folder that it made. */
  onMakeFolder?(parentPath: string, name: string): Promise<string | null>;
  genLockFor?(path: string): unknown;
}

interface PickSheetProps {
  items: DriveItem[];
  host: MovePickHost;
  input: DriveTreeInput;
  t: Translate;
  onDone(): void;
  onClose(): void;
}

export function PickSheet({ items, host, input, t, onDone, onClose }: PickSheetProps): ReactNode {
  const { wsSlug } = input;
  const [chosen, setChosen] = useState(wsSlug);
  const isHere = chosen === wsSlug;
  const workspaces = host.transferWorkspaces ?? [];
  const nameOf = (slug: string): string => workspaces.find((other) => other.slug === slug)?.name ?? slug;
  const tree = useMemo(() => moveTree(items, input), [items, input]);
  const folders = items.flatMap((item) => folderListedAs(item) ?? []);

  const pick = (place: DestinationPlace): void => {
    onClose();
    if (isHere) {
      if (place !== null && host.genLockFor?.(place)) return;
      moveTo(items, place ?? wsSlug, host);
    } else {
      if (folders.length === 0) return;
      host.onTransferMany?.(folders, 'move', chosen, place);
    }
    onDone();
  };
  const [only] = items;
  const start = isHere && items.length === 1 && only!.parentPath !== wsSlug ? only!.parentPath : null;
  const areTogether = isHere && items.every(({ parentPath }) => parentPath === only!.parentPath);
  // Pages are among what goes, and none stays.
  const allPagesGo = folders.length === items.length && items.some(({ type }) => type === 'file');
  const elsewhereNote =
    folders.length === 0
      ? t('drive.moveXwsFoldersOnly')
      : t('drive.moveXwsNote', { workspace: nameOf(chosen), count: String(folders.length) });
  const wholes = items.flatMap(({ path }) => folderAround(path, input) ?? []);
  const wholeNote = wholes.length > 0 ? `${t('drive.wholeFolder')}: ${wholes.join(', ')}` : null;
  const search = host.onSearchTransferFolders;
  return (
    <MoveSheet
      title={
        items.length === 1
          ? t('drive.moveTitle', { name: driveItemName(only!, t) })
          : t('drive.moveManyTitle', { count: items.length })
      }
      tree={isHere ? tree : []}
      rootLabel={isHere ? host.workspaceName || nameOf(chosen) : nameOf(chosen)}
      value={start}
      isIn={areTogether ? (only!.parentPath === wsSlug ? null : only!.parentPath) : undefined}
      workspaces={workspaces}
      activeWs={chosen}
      onWorkspaceChange={setChosen}
      onSearch={isHere || !search ? undefined : (query, signal) => search(query, signal, chosen)}
      onMakeFolder={isHere ? folderMaker(host.onMakeFolder, wsSlug) : undefined}
      note={isHere || allPagesGo ? wholeNote : elsewhereNote}
      confirmVerb={t('drive.moveToVerb')}
      onPick={pick}
      onCancel={onClose}
    />
  );
}

/** Moves what isn't there yet and is held by no generation. Of a single item the host tells where it went. */
function moveTo(
  items: readonly DriveItem[],
  target: string,
  { genLockFor, onMove }: Pick<MovePickHost, 'genLockFor' | 'onMove'>,
): void {
  for (const { path, parentPath } of items) {
    if (!genLockFor?.(path) && parentPath !== target) onMove(path, target, { confirm: items.length === 1 });
  }
}

function moveTree(items: readonly DriveItem[], input: DriveTreeInput): DestinationNode[] {
  const moving = items.map(({ path }) => moveTargetFor(path)?.path ?? path);
  return moveDestinations(folderPlaces(input), input.wsSlug, moving);
}
