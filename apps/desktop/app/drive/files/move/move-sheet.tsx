// The folder picker over everything else, and the hook that opens it to move one item.
import { type ReactNode, useEffect, useId, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { parentOf } from '#shared/files/drive-path.ts';
import { useDialogA11y } from '../../../core/kit/dialogs/dialog-a11y.ts';
import { holdQuietModal } from '../../../core/kit/dialogs/quiet-modal.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { FolderPlace } from '../../model/page-folder.ts';
import { type DestinationNode, type DestinationPlace, moveDestinations } from './destinations.ts';
import { FolderPicker, type FolderPickerProps } from './folder-picker.tsx';
import { type MoveTarget, moveTargetFor } from './move-target.ts';

/**
 * All but the title and the test id goes on to the FolderPicker unchanged, so a new picker prop
 * needs no work here.
 */
export interface MoveSheetProps extends FolderPickerProps {
  title: string;
  testId?: string;
}

/**
 * Shows the picker in a modal sheet on the body. It keeps no choice of its own: picking and making
 * folders belong to the FolderPicker, and the sheet adds the ways to cancel from outside it. A
 * press on the veil cancels only when the veil itself was hit, because presses inside the sheet
 * bubble up to the same handler.
 */
export function MoveSheet({ title, testId = 'move-sheet', ...picker }: MoveSheetProps): ReactNode {
  const frame = useRef<HTMLDivElement>(null);
  const firstFocus = useRef<HTMLElement>(null);
  const titleId = useId();
  // Holds the newest onCancel, set on each render. The handlers read it at the moment of the call,
  // so a function that was kept from an earlier render still reaches the current callback.
  const cancel = useRef(picker.onCancel);
  cancel.current = picker.onCancel;
  // Runs once per mount; a function that it returns is the cleanup on unmount.
  useEffect(holdQuietModal, []);
  // Must stay above useDialogA11y: layout effects run in the order of their declaration and before
  // passive ones, so the ref is filled by the time that an effect of that hook reads it. It is
  // null when nothing inside carries data-autofocus.
  useLayoutEffect(() => {
    firstFocus.current = frame.current!.querySelector<HTMLElement>('[data-autofocus]');
  }, []);
  useDialogA11y(frame, { onClose: () => cancel.current(), initialFocusRef: firstFocus });
  return createPortal(
    <div
      className="qd-veil mv-veil"
      onPointerDown={(event) => event.target === event.currentTarget && cancel.current()}
    >
      <div
        ref={frame}
        className="qd-sheet mv-sheet"
        role="dialog"
        aria-modal="true"
        aria-labelledby={titleId}
        data-testid={testId}
      >
        <h2 id={titleId} className="mv-title">
          {title}
        </h2>
        <FolderPicker {...picker} />
      </div>
    </div>,
    document.body,
  );
}

/**
 * Read through a ref at the time of use, so the caller may replace the whole object between
 * renders.
 */
export interface MoveSheetDeps {
  /** All folders of the workspace. */
  folders(): readonly FolderPlace[];
  wsSlug: string;
  wsName?: string;
  t: Translate;
  /** With `confirm`, the person is told of a finished move. */
  move(path: string, destination: string, options: { confirm: true }): Promise<unknown>;
  makeFolder?(parentPath: string, name: string): Promise<string | null>;
  /** The name that people read for the item. */
  nameOf?(path: string): string;
  /** The name of a folder that goes along with this page, of which the person may not think. */
  folderAround?(page: string): string | null;
}

export interface MoveSheetHandle {
  /** False when there is nothing to move: the caller shows nothing. */
  open(filePath: string): boolean;
  /** The sheet to render, or null. */
  node: ReactNode;
  /** The caller fills it and keeps it current. */
  deps: { current: MoveSheetDeps | null };
}

const log = createLogger('move');

/**
 * Opening stores a target, the target makes the node, and closing clears it again. Filling `deps`
 * doesn't render anything by itself; a new value shows with the next render.
 */
export function useMoveSheet(): MoveSheetHandle {
  const [target, setTarget] = useState<OneMoveProps['target'] | null>(null);
  const deps = useRef<MoveSheetDeps>(null);
  // Keeps one identity for the life of the hook. That works with an empty dependency list because
  // it reads `deps` through the ref.
  const open = useMemo(
    () => (filePath: string) => {
      const found = moveTargetFor(filePath);
      // The target may differ from the given path: "ws/A/index.html" is stored as "ws/A" with
      // isFolder true, while folderAround is still asked about the page itself.
      if (found) setTarget({ ...found, folder: deps.current?.folderAround?.(filePath) });
      return found !== null;
    },
    [],
  );
  const close = (): void => setTarget(null);
  const given = deps.current;
  // The key gives each path a fresh picker, so nothing that was typed or marked for one item
  // carries over to the next.
  const node = target && given && <OneMove key={target.path} target={target} deps={given} onClose={close} />;
  return { open, node, deps };
}

interface OneMoveProps {
  target: MoveTarget & { folder?: string | null | undefined };
  deps: MoveSheetDeps;
  onClose(): void;
}

function OneMove({ target, deps, onClose }: OneMoveProps): ReactNode {
  const { t, wsSlug, wsName } = deps;
  const parent = parentOf(target.path);
  // The picker writes the root as null, while paths write it as the slug. `pick` turns null back
  // into the slug.
  const place = parent === wsSlug ? null : parent;
  const pick = (place: DestinationPlace): void => {
    // The sheet closes before the move starts and doesn't wait for it. A move that fails later is
    // only logged here.
    onClose();
    const destination = place ?? wsSlug;
    // Picking the folder that the item is already in just closes the sheet.
    if (destination === parent) return;
    if (log.isEnabled('debug'))
      log.debug('[move] picked', { isFolder: target.isFolder, toRoot: place === null });
    deps
      .move(target.path, destination, { confirm: true })
      .catch((error) => log.warn('[move] failed', String(error).slice(0, 120)));
  };
  return (
    <MoveSheet
      title={t('drive.moveTitle', { name: deps.nameOf?.(target.path) ?? target.path.split('/').at(-1) })}
      tree={moveDestinations(deps.folders(), wsSlug, [target.path])}
      rootLabel={wsName || wsSlug}
      value={place}
      isIn={place}
      note={target.folder ? `${t('drive.wholeFolder')}: ${target.folder}` : null}
      confirmVerb={t('drive.moveToVerb')}
      onMakeFolder={folderMaker(deps.makeFolder, wsSlug)}
      onPick={pick}
      onCancel={onClose}
    />
  );
}

/** Fits the making of a folder to what the picker asks for. */
export function folderMaker(
  make: MoveSheetDeps['makeFolder'],
  root: string,
): FolderPickerProps['onMakeFolder'] {
  // Without `make` the result is undefined, so the picker is given no way to make folders.
  return (
    make &&
    (async (parent, name): Promise<DestinationNode | null> => {
      // A null parent means the root. The name is taken from the path that comes back, not from
      // what was typed, so a name that changed in the making is shown as it became. A null path is
      // passed on as null.
      const path = await make(parent ?? root, name);
      return path ? { path, name: path.split('/').at(-1)! } : null;
    })
  );
}
