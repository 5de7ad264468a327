// What explainers show over the screens: their export, the choice of a page for their film, and the films on their way.
import { type ReactNode, useCallback, useEffect, useMemo } from 'react';
import type { ElementSelectionDTO } from '#shared/frame/element-selection.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { useShownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { PagePicker } from '../../create/pages/page-picker.tsx';
import { pageState } from '../../editor/reports/page-state.ts';
import { useExportVideo } from '../../motion/export/use-export-video.tsx';
import { MotionEmbedActions, motionEmbedSelection } from '../../motion/insert/embed-actions.tsx';
import { type PendingChoice, stopInsert } from '../../motion/insert/insert-into-page.ts';
import { MotionPrepChip } from '../../motion/insert/prep-chip.tsx';
import { useInsertIntoPage } from '../../motion/insert/use-insert-into-page.ts';
import { useInsertExplainerSheet } from '../../motion/insert/use-insert-sheet.tsx';
import { installVoices } from '../../motion/use-video-run.ts';
import { leaveFinishedStream } from '../creating/result-landing.ts';
import { folderTree } from '../files/tree/folder-tree.ts';
import { useLookingThrough } from '../files/tree/look-through.ts';
import { useWayTo } from '../files/tree/use-way-to.ts';
import { useRecent } from '../files/use-recent.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { flushPendingSave } from '../open-page/saving/flush-save.ts';
import { place } from '../place/place.ts';
import { useExplainerMenu } from './explainer-menu.ts';
import { insertHost, sheetHost, updateEmbed } from './insert-work.ts';

/**
 * Each hook holds the state of one surface and gives back what to draw, or nothing. A wish made
 * elsewhere, as by insertExplainer(), arrives here as pending and opens the choice of a page.
 */
export function ExplainerScreens(): ReactNode {
  // Hands over a way to save the page at a given path. What installVoices() answers serves as the
  // effect's cleanup.
  useEffect(() => installVoices((path) => flushPendingSave({ of: path })), []);
  const { element: exportSheet } = useExportVideo();
  const { element: insertSheet } = useInsertExplainerSheet(sheetHost);
  const { pending, inserts, choose, cancel } = useInsertIntoPage(insertHost);
  const pick = (path: string): void => {
    leaveFinishedStream();
    choose(path);
  };
  // A placeholder tells by itself how far its film is.
  const shown = inserts.filter(({ from }) => from !== 'block');
  // Any other selection, such as a heading, gives null, so the tools are there only while a film
  // is selected.
  const film = useStore(pageState, ({ selected }) => (motionEmbedSelection(selected) ? selected : null));
  return (
    <>
      {exportSheet}
      {film && <EmbedTools selection={film} />}
      {insertSheet}
      {pending && <ChoosePage placed={pending} onPick={pick} onClose={cancel} />}
      {shown.length > 0 && (
        <div className="mxi-chips">
          {shown.map((insert) => (
            <MotionPrepChip key={insert.id} view={insert.view} onStop={() => stopInsert(insert)} />
          ))}
        </div>
      )}
    </>
  );
}

/** Of an explainer's film that is selected in the open page. */
function EmbedTools({ selection }: { selection: ElementSelectionDTO }): ReactNode {
  // In preview the page isn't edited, so a film that is still selected gets no tools.
  const isEdited = useStore(place, ({ previewMode }) => !previewMode);
  if (!isEdited) return null;
  return (
    <MotionEmbedActions
      selection={selection}
      onOpen={(path) => void handleOpenFilePath(path, { explicit: true })}
      onUpdate={updateEmbed}
    />
  );
}

/**
 * What is to be placed is settled before this opens; only the page is still to be chosen.
 */
interface ChoosePageProps {
  placed: PendingChoice;
  onPick(path: string): void;
  onClose(): void;
}

/**
 * Offers the workspace's pages as places for a film, a picture or a recording. It only reports the
 * chosen path: the insertion itself is up to onPick.
 */
function ChoosePage({ placed, onPick, onClose }: ChoosePageProps): ReactNode {
  const { t } = useTranslation();
  // Set for a film only. It decides the title, and keeps the explainer from being offered as a
  // place for itself.
  const explainer = placed.kind === 'video' ? placed.explainerPath : null;
  // A picture gives its imageKey, a recording its audioKey, and a film its explainerPath.
  // Whichever it is goes to the picker as imageKey.
  const key = placed.kind === 'image' ? placed.imageKey : placed.kind === 'audio' ? placed.audioKey : explainer;
  const workspace = useStore(activeWorkspace);
  const { folders, workspaceRootFiles } = useStore(folderTree);
  // While this holds, the picker is told that the list is still loading, as a page that isn't in
  // it may yet turn up.
  const isLookingThrough = useLookingThrough(true);
  const recent = useRecent();
  useWayTo(recent);
  // Empty while no workspace is active; useExplainerMenu() turns that into undefined before it
  // asks for known explainers.
  const slug = workspace?.slug ?? '';
  // Null where no explainers are offered. Then a film's choice leaves out just its own file, and a
  // picture's leaves out nothing, since no path equals null.
  const films = useExplainerMenu(slug);
  // A film has no room for another one, nor for pictures.
  const exclude = useCallback(
    (path: string) => path === explainer || films?.isExplainer(path) === true,
    [explainer, films],
  );
  const name = useShownWorkspaceName(workspace?.name ?? slug);
  // Files at the top of the workspace lie in no folder, so they get an entry of their own, under
  // the workspace's shown name and with its slug as the path. Without it they would be missing
  // from the folders offered.
  const all = useMemo(
    () => [...folders, { name, path: slug, tree: workspaceRootFiles }],
    [folders, workspaceRootFiles, name, slug],
  );
  return (
    <PagePicker
      folders={all}
      recent={recent}
      imageKey={key ?? undefined}
      exclude={exclude}
      unread={isLookingThrough ? 'common.loading' : undefined}
      title={explainer ? t('motionInsert.choosePage') : undefined}
      onPick={({ path }) => onPick(path)}
      onClose={onClose}
    />
  );
}
