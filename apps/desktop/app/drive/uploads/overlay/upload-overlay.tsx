// Brings a folder or loose files of the person's computer into a folder of the drive: what they chose, where it lands,
// and how it gets on.

import { ChevronDown, File as FileIcon, Folder, FolderUp, Users, X } from 'lucide-react';
import { type DragEvent, type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { track } from '../../../core/analytics/track.ts';
import { isElectron, isLocalContext } from '../../../core/host/host.ts';
import { IconButton } from '../../../core/kit/controls/button.tsx';
import { QuietDialog, QuietGhost, QuietPrimary } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import { formatNumber } from '../../../core/words/figures.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { uploadWord } from '../../../core/words/upload-word.ts';
import type { DestinationNode } from '../../files/move/destinations.ts';
import { MoveSheet } from '../../files/move/move-sheet.tsx';
import { tieUploadedFolder } from '../../sync/tie-upload.ts';
import { folderLater } from '../moving-folders.ts';
import { type DroppedFiles, readDrop } from '../upload-drop.ts';
import { UploadProgress } from '../upload-progress.tsx';
import { clearUploads, retryUploads, stopUploads } from '../upload-queue.ts';
import { summaryOf, useUploads } from '../upload-summary.ts';
import { destinationLabel, formatBytes, landingPreview, uploadPlan } from './landing-place.ts';
import { folderDoor, type PickedFiles, pickedByDrop, pickedByInput } from './pick-files.ts';
import { landingFile, startPass, type UploadPass } from './upload-pass.ts';

export interface UploadOverlayProps {
  /** The folder that the files go into; none for the workspace itself. */
  parentPath: string | null;
  /**
   * Also the path of the workspace's top: names and sharing are asked for under it while there is
   * no parent folder.
   */
  workspaceSlug: string;
  /** The workspace's name. */
  rootLabel: string;
  /** Where else the files may go. */
  availableFolders: readonly DestinationNode[];
  /** What the person dropped on the drive. */
  dropped?: DroppedFiles;
  /** Do other people see what lies there? */
  isShared(folder: string): boolean;
  /** The names that are taken in a folder. */
  namesIn(folder: string): Promise<readonly string[]>;
  /** Everything has arrived. */
  onComplete(arrival: UploadArrival): void;
  /**
   * Doesn't mean that the upload has ended: the person may close the dialog while files are still
   * under way.
   */
  onClose(): void;
}

/**
 * Handed over only when no file failed or was stopped and the making of empty folders has settled.
 */
export interface UploadArrival {
  /** The uploaded folder; for loose files the folder that they went into. */
  folderPath: string;
  /** The file to open, should the person want to. */
  landingPath: string | undefined;
  /**
   * True only where a folder as such was chosen, and thus tells which meaning `folderPath` has.
   */
  isFolder: boolean;
  fileCount: number;
}

/** More rows than these nobody reads. */
const MOST_SHOWN = 60;
const log = createLogger('upload');

/**
 * Shows one of three views: the sheet for picking a place, the running upload, or the choice of
 * files and place. The state lives here, above all three, so what was chosen survives a visit to
 * the sheet. Nothing sets `pass` back to null, so a begun upload keeps its view until the dialog
 * closes.
 */
export function UploadOverlay(props: UploadOverlayProps): ReactNode {
  const { workspaceSlug, rootLabel, availableFolders, namesIn, onClose } = props;
  const { t } = useTranslation();
  // The chosen folder may get another name while the dialog is open.
  const [placeNow, setPlace] = useState(() => folderLater(props.parentPath ?? ''));
  // Null stands for the workspace itself. The path is asked for again at each render, so it isn't
  // to be kept across an await.
  const activeParentPath = placeNow() || null;
  // A drop counts as the first choice. It is read at the first render only; a later change of
  // `dropped` has no effect.
  const [chosen, setChosen] = useState(() => (props.dropped ? pickedByDrop(props.dropped) : null));
  const [pass, setPass] = useState<UploadPass | null>(null);
  const [isPicking, setPicking] = useState(false);
  const [wantsSync, setWantsSync] = useState(false);
  const selectedFolder = chosen?.selection ?? null;
  const destination = { activeParentPath, workspaceSlug };
  const folder = activeParentPath || workspaceSlug;
  // Serves the preview only. `start` asks for the names again, since others may have been taken
  // while the dialog stood open.
  const [taken, setTaken] = useState<readonly string[]>([]);
  // The tree shows the sync mark at the folders of its top only.
  const maySync = chosen !== null && isWithinReach(chosen) && !activeParentPath?.includes('/');

  // Null comes from a picker that was left without a choice, and keeps what was there.
  const choose = (picked: PickedFiles | null): void => {
    if (picked) setChosen(picked);
  };
  useEffect(() => {
    // When the folder changes twice quickly, the answer for the first may come last. The flag
    // keeps it from replacing the names of the folder that is now chosen.
    let isMeant = true;
    void namesIn(folder).then((names) => isMeant && setTaken(names));
    return () => {
      isMeant = false;
    };
  }, [folder, namesIn]);

  /** What was asked to begin. It doesn't any more once the dialog is closed, or something else is chosen. */
  const asked = useRef<PickedFiles | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them is another choice.
  useEffect(
    () => () => {
      // This is a cleanup, so it runs when the choice, the place or `isPicking` changes, and when
      // the dialog goes away. A `start` that is still waiting for names then finds null and gives
      // up.
      asked.current = null;
    },
    [chosen, placeNow, isPicking],
  );
  // Notes the choice, looks up taken names if a folder comes along, and queues the files unless
  // the request has lapsed meanwhile. For loose files such as `a.txt` the list of names is simply
  // empty.
  const start = async (): Promise<void> => {
    // A second click during the lookup would otherwise queue the same files twice. A ref is used
    // because state would only change with the next render.
    if (!chosen || asked.current) return;
    asked.current = chosen;
    // Only a folder gets another name where its own is taken.
    const names = bringsFolder(chosen) ? await namesIn(folder) : [];
    // Compares with the choice of this very call: closing the dialog or opening the sheet during
    // the lookup has set the ref to null, and nothing is sent.
    if (asked.current !== chosen) return;
    // The place is asked for once more, as the folder may have been renamed during the lookup;
    // `activeParentPath` still holds the path from the render in which the button was clicked.
    const plan = uploadPlan(chosen, { activeParentPath: placeNow() || null, workspaceSlug }, names);
    log.info('[upload] begins', { files: chosen.rawFiles.length, isFolder: chosen.selection.isDirectoryPick });
    const started = startPass(plan);
    setPass(started);
    // Both are needed: a tick stays in `wantsSync` when another place or choice hides the
    // checkbox.
    if (maySync && wantsSync) void tieUploadedFolder(chosen, started);
  };

  if (isPicking) {
    return (
      <MoveSheet
        title={t('upload.chooseTitle')}
        testId="upload-place"
        tree={availableFolders}
        rootLabel={rootLabel}
        value={activeParentPath?.includes('/') ? activeParentPath : null}
        confirmVerb={t('newFolder.choose')}
        onCancel={() => setPicking(false)}
        onPick={(place) => {
          setPicking(false);
          // `folderLater` returns a function, and React would call a bare function as an updater,
          // so it is wrapped in another. Picking the top gives null, which becomes the slug, say
          // `ws`; having no slash, it is treated as the top, unlike `ws/Plans`.
          setPlace(() => folderLater(place ?? workspaceSlug));
        }}
      />
    );
  }
  // A pass starts from a choice only, and the controls that could clear the choice are no longer
  // rendered, so `chosen` isn't null here.
  if (pass) return <RunningUpload pass={pass} chosen={chosen!} {...props} />;

  const label = destinationLabel(activeParentPath, rootLabel);
  const place = (
    <>
      <Folder size={16} aria-hidden="true" />
      <span>{label}</span>
      {props.isShared(folder) && <Users size={15} role="img" aria-label={t('upload.shared')} />}
    </>
  );
  /** The workspace on this computer has an address that says nothing to people. */
  const readable = (path: string): string => path.replace(/^~local\b/, rootLabel);
  // The tip gives the whole path. With the workspace name Quay, `~local/Plans` reads `Quay/Plans`;
  // at the top of `ws` it is `ws (root)`.
  const placeTip = readable(activeParentPath || `${workspaceSlug} (root)`);
  // The start button changes its key once something is chosen. That mounts it anew, and only on
  // mounting does `autoFocus` take effect, so Enter can start the upload right away.
  return (
    <QuietDialog
      title={t(uploadWord('upload.title'))}
      testId="upload"
      width={500}
      onClose={onClose}
      footer={
        <>
          <QuietGhost onClick={onClose}>{t('common.cancel')}</QuietGhost>
          <QuietPrimary
            key={chosen ? 'ready' : 'waiting'}
            autoFocus={chosen !== null}
            data-autofocus={chosen ? '' : undefined}
            disabled={!chosen || isEmpty(chosen)}
            data-testid="start-upload"
            onClick={() => void start()}
          >
            {t(uploadWord('upload.start'))}
          </QuietPrimary>
        </>
      }
    >
      {chosen ? <Choice chosen={chosen} onForget={() => setChosen(null)} /> : <Doors onChoose={choose} />}
      <div className="up-place">
        <span>{t('upload.to')}</span>
        {availableFolders.length > 0 ? (
          <button type="button" title={placeTip} data-testid="upload-to" onClick={() => setPicking(true)}>
            {place}
            <ChevronDown size={15} aria-hidden="true" />
          </button>
        ) : (
          <span className="up-fixed" title={placeTip}>
            {place}
          </span>
        )}
      </div>
      {selectedFolder?.isDirectoryPick && (
        <p className="up-preview">{readable(landingPreview(selectedFolder, destination, taken))}</p>
      )}
      {maySync && (
        <label className="up-sync">
          <input type="checkbox" checked={wantsSync} onChange={({ target }) => setWantsSync(target.checked)} />
          <span>
            {t('upload.keepInSync')}
            <small>{t('upload.keepInSyncHint')}</small>
          </span>
        </label>
      )}
    </QuietDialog>
  );
}

/**
 * Tells whether names must be looked up before the start. Files dropped as `Site/a.txt` count as a
 * folder even if the selection isn't a directory pick, and so do empty folders without any file.
 */
function bringsFolder({ selection, folders }: PickedFiles): boolean {
  const isInFolder = selection.files.some(({ relativePath }) => relativePath.includes('/'));
  return selection.isDirectoryPick || folders.length > 0 || isInFolder;
}

/** The ways to choose something, while nothing is chosen. */
function Doors({ onChoose }: { onChoose(picked: PickedFiles | null): void }): ReactNode {
  const { t } = useTranslation();
  const [isOver, setOver] = useState(false);
  const folderInput = useRef<HTMLInputElement>(null);
  const fileInput = useRef<HTMLInputElement>(null);
  const hintId = useId();

  // Uses the picker that `folderDoor` offers, if there is one, and otherwise clicks the hidden
  // folder input, whose change event then reports the choice.
  const pickFolder = async (): Promise<void> => {
    const pick = folderDoor(isElectron() ? window.veskarune : null);
    if (pick) onChoose(await pick());
    else folderInput.current!.click();
  };
  const onDrop = async (event: DragEvent): Promise<void> => {
    // Has to come before the await, or the browser would go on to open the dropped file itself.
    event.preventDefault();
    setOver(false);
    // `readDrop` must be called within the event, with no await before it: browsers empty the
    // `dataTransfer` once the handler has returned.
    onChoose(pickedByDrop(await readDrop(event.dataTransfer)));
  };
  return (
    <div
      className="up-doors"
      data-over={isOver || undefined}
      onDragOver={(event) => {
        // Browsers allow a drop only on an element that cancels `dragover`.
        event.preventDefault();
        setOver(true);
      }}
      onDragLeave={() => setOver(false)}
      onDrop={(event) => void onDrop(event)}
    >
      <FolderUp size={30} strokeWidth={1.4} aria-hidden="true" />
      <p>{t('upload.dropHere')}</p>
      <div>
        <QuietGhost
          data-autofocus=""
          data-testid="choose-files"
          aria-describedby={hintId}
          onClick={() => fileInput.current!.click()}
        >
          {t('upload.chooseFiles')}
        </QuietGhost>
        <QuietGhost data-testid="choose-folder" aria-describedby={hintId} onClick={() => void pickFolder()}>
          {t('upload.chooseFolder')}
        </QuietGhost>
      </div>
      <small id={hintId}>{t('upload.leftOut')}</small>
      <input
        ref={fileInput}
        type="file"
        multiple
        hidden
        data-testid="file-input"
        onChange={({ target }) => onChoose(pickedByDrop(looseFiles(target.files)))}
      />
      <input
        ref={folderInput}
        type="file"
        webkitdirectory=""
        hidden
        data-testid="folder-input"
        onChange={({ target }) => onChoose(pickedByInput([...(target.files ?? [])]))}
      />
    </div>
  );
}

/**
 * Sums up the choice. A single loose file shows just its name and size; anything else with files
 * gets a list as well. Of 70 files 60 are listed, and a last row counts the other 10.
 */
function Choice({ chosen, onForget }: { chosen: PickedFiles; onForget(): void }): ReactNode {
  const { t, locale } = useTranslation();
  // `rawFiles` and `selection.files` run in the same order: the list takes the size of the file at
  // a place from the one and its path from the other. Sorting or filtering one alone would mix up
  // the sizes.
  const { selection, rawFiles } = chosen;
  const { isDirectoryPick, files } = selection;
  const size = formatBytes(rawFiles.reduce((sum, file) => sum + file.size, 0));
  const count = t(files.length === 1 ? 'upload.oneFile' : 'upload.nFiles', {
    count: formatNumber(files.length, locale),
  });
  const isOne = !isDirectoryPick && files.length === 1;
  const name = isDirectoryPick || isOne ? selection.name : count;
  const Icon = isDirectoryPick ? Folder : FileIcon;
  return (
    <div className="up-choice">
      <div className="up-chosen">
        <Icon size={22} strokeWidth={1.6} aria-hidden="true" />
        <span>
          <b title={name}>{name}</b>
          <small>{isDirectoryPick ? `${count} · ${size}` : size}</small>
        </span>
        <IconButton label={t('upload.chooseOther')} onClick={onForget}>
          <X size={16} />
        </IconButton>
      </div>
      {!isOne && files.length > 0 && (
        <ul>
          {files.slice(0, MOST_SHOWN).map(({ relativePath }, place) => (
            <li key={relativePath + place}>
              <span title={relativePath}>{relativePath}</span>
              <small>{formatBytes(rawFiles[place]!.size)}</small>
            </li>
          ))}
          {files.length > MOST_SHOWN && <li>{t('upload.more', { count: files.length - MOST_SHOWN })}</li>}
        </ul>
      )}
    </div>
  );
}

interface RunningUploadProps extends Pick<UploadOverlayProps, 'onComplete' | 'onClose'> {
  pass: UploadPass;
  chosen: PickedFiles;
}

/**
 * Follows the jobs of one pass to their end. If all arrive it reports the arrival by itself; if
 * some failed or were stopped it stays open and offers to send them again.
 */
function RunningUpload({ pass, chosen, onComplete, onClose }: RunningUploadProps): ReactNode {
  const { t } = useTranslation();
  // The result isn't used. Jobs are changed in place, so `pass.jobs` itself never looks new to
  // React, and the summary below has to be worked out again at each render.
  useUploads();
  const summary = summaryOf(pass.jobs);
  const { isOver, failed, stopped } = summary;
  // With three files, one of them stopped, the pass is over but not all done, so the retry button
  // shows and `onComplete` isn't called.
  const isAllDone = isOver && failed.length + stopped.length === 0;
  /** What is still under way goes on; what was not sent has been seen. */
  const close = (): void => {
    if (isOver) clearUploads(pass.jobs);
    onClose();
  };
  const complete = useRef(onComplete);
  // Keeps the newest callback without making it a dependency of the effect below. A parent that
  // passes a new function at each render would otherwise run the effect again and count the upload
  // twice.
  complete.current = onComplete;

  useEffect(() => {
    if (!isAllDone) return;
    let isShown = true;
    // The files may be there before the empty folders are, so the arrival waits for both.
    void pass.foldersMade.then(() => {
      if (chosen.selection.isDirectoryPick) {
        const properties = { fileCount: pass.jobs.length, source: 'upload_overlay' };
        track('upload_folder', { status: 'succeeded', properties });
      }
      // Stands after the tracking on purpose of order: a folder that has arrived is counted even
      // if the dialog was closed meanwhile, but nobody is led to it then.
      if (!isShown) return;
      complete.current({
        folderPath: pass.folderPath,
        landingPath: landingFile(pass),
        isFolder: chosen.selection.isDirectoryPick,
        fileCount: pass.jobs.length,
      });
      // Comes last, because the folder's path and the landing file are read from the jobs.
      clearUploads(pass.jobs);
    });
    return () => {
      isShown = false;
    };
  }, [isAllDone, pass, chosen]);

  // The footer has three states: stop or carry on in the background while files are under way,
  // close or retry when some are left over, and no buttons once all is done, as the effect above
  // then reports the arrival.
  return (
    <QuietDialog
      title={isOver && !isAllDone ? t('upload.titleUnfinished') : t('upload.titleRunning')}
      testId="upload"
      width={500}
      onClose={close}
      footer={
        isOver ? (
          !isAllDone && (
            <>
              <QuietGhost onClick={close}>{t('common.close')}</QuietGhost>
              <QuietPrimary data-testid="retry-upload" onClick={() => void retryUploads(pass.jobs)}>
                {t(failed.length > 0 ? 'upload.tryAgain' : 'upload.goOn')}
              </QuietPrimary>
            </>
          )
        ) : (
          <>
            <QuietGhost onClick={() => void stopUploads()}>{t('upload.stop')}</QuietGhost>
            <QuietPrimary data-autofocus="" onClick={close}>
              {t('upload.goOnBehind')}
            </QuietPrimary>
          </>
        )
      }
    >
      <UploadProgress summary={summary} />
    </QuietDialog>
  );
}

/** The folder of the computer can be found again later, and the workspace is not on this computer itself. */
function isWithinReach({ directoryHandle, selection }: PickedFiles): boolean {
  // A path equal to the bare name, `Site` for `Site`, doesn't say where the folder lies on the
  // computer, so it can't be found again by it.
  const isOnDesktop = isElectron() && selection.isDirectoryPick && selection.path !== selection.name;
  return (directoryHandle !== null || isOnDesktop) && !isLocalContext();
}

/**
 * Folders count too: a choice of no files and two empty folders makes 2 and can be uploaded.
 */
function isEmpty({ rawFiles, folders }: PickedFiles): boolean {
  return rawFiles.length + folders.length === 0;
}

/**
 * Gives the files of the input the shape of a drop, so that both go through `pickedByDrop`. No
 * list at all yields an empty choice.
 */
function looseFiles(files: FileList | null): DroppedFiles {
  return { files: [...(files ?? [])], relPaths: [], emptyFolders: [], hadFolder: false };
}
