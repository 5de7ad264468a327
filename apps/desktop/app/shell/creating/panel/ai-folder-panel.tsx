// Vyr's panel: the person says in their own words what to make in a folder, or what to change in a page or a folder.

import { ArrowUp, FileText, Folder } from 'lucide-react';
import { type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { afterMove, leafOf } from '#shared/files/drive-path.ts';
import { inPrivateMode } from '../../../core/ai/ai-routing.ts';
import { KIND_ICON } from '../../../core/kinds/kind-tiles.tsx';
import { CREATE_KINDS, KIND_NAMES } from '../../../core/kinds/kinds.ts';
import { Chip } from '../../../core/kit/controls/chip.tsx';
import { QuietDialog, QuietGhost, QuietPrimary } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { AiMark } from '../../../core/kit/marks/ai-mark.tsx';
import { RequestField } from '../../../core/kit/request/request-field.tsx';
import type { OverlayProps } from '../../../core/overlays/known-screens.ts';
import { useStore } from '../../../core/store.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import { useShownWorkspaceName } from '../../../core/workspace/workspace-name.ts';
import {
  forgetRequest,
  keepMaterials,
  keepRequest,
  unsentMaterials,
  unsentRequest,
} from '../../../create/composer/panel-requests.ts';
import { MaterialsBar } from '../../../create/materials/materials-bar.tsx';
import { aiRunning } from '../../ai-runs/run-status.ts';
import { displayNameOf } from '../../files/item-name.ts';
import { onPathMove } from '../../files/path-moves.ts';
import { isTouchDevice } from '../../open-page/preview/full-screen.ts';
import { guardCreate } from '../../session/guests/guard-create.ts';
import { sendAttached } from '../attached-materials.ts';
import { type AiFolderRequest, aiFolderOverlay, isPicture } from '../create-panel.ts';
import { attachedIn, attachments, setAttachments } from '../flow/attachments.ts';
import './ai-folder-panel.css';
import { DestinationPicker } from './destination-picker.tsx';
import { isRequestRefused, sendRequest } from './send-request.ts';

/**
 * What `about` points at decides the whole form: a focused file means changing a page,
 * `changesFolder` means changing a folder, and anything else means making something new, with a
 * destination to pick and perhaps a format row. Text is stored under `about` as it is typed, so
 * closing the panel loses nothing.
 */
export function AiFolderPanel({ about, onClose }: OverlayProps<AiFolderRequest>): ReactNode {
  const { t } = useTranslation();
  const workspace = useStore(activeWorkspace);
  const workspaceName = useShownWorkspaceName(workspace?.name ?? '');
  const isBusy = useStore(aiRunning, ({ active }) => active);
  const attached = useStore(attachments, () => attachedIn(workspace?.slug));
  // Words brought by the door win over words that waited here; an empty `initialPrompt` falls back
  // to the waiting ones. The initialiser runs once, so a later `about` doesn't overwrite what is
  // in the field.
  const [text, setText] = useState(() => about.initialPrompt || unsentRequest(about));
  // Read once on opening, before the first `write` stores new text at the same place. Read later,
  // it would already contain the field's own words and they would be doubled.
  const [halfTyped] = useState(() => typedBeforeDoor(about));
  // A format is taken over only if it is a video, a picture or one of the kinds in `PAGES`.
  // Anything else, also a missing one, starts as 'document', so that the format row has a choice
  // to show.
  const [format, setFormat] = useState(() =>
    isMedia(about.visualFormat) || PAGES.some((kind) => KIND_NAMES[kind].format === about.visualFormat)
      ? about.visualFormat!
      : 'document',
  );
  // The picked destination lives apart from `about`, which goes on naming the place where the
  // unsent text is kept.
  const [folderPath, setFolderPath] = useState(about.folderPath);
  const field = useRef<HTMLTextAreaElement>(null);
  const noteId = useId();
  useCloseOnOtherWorkspace(workspace?.id, onClose);
  // Puts the caret behind words that are already there. The empty dependency list matters: run
  // again while the person types, this would throw the caret to the end.
  useEffect(() => field.current?.setSelectionRange(field.current.value.length, field.current.value.length), []);
  // Materials that waited with the request join those attached now: [a, b] and waiting [b, c]
  // become [a, b, c]. The waiting list is emptied afterwards, or a later run of this effect would
  // bring back what the person has removed since.
  useEffect(() => {
    const kept = unsentMaterials(about);
    if (kept.length === 0) return;
    const wsSlug = activeWorkspace.get()?.slug;
    setAttachments({ ids: [...new Set([...attachedIn(wsSlug), ...kept])], wsSlug });
    keepMaterials(about, []);
  }, [about]);

  useEffect(
    () =>
      // The words that wait in the tab have gone along.
      onPathMove((from, to) => {
        // Given to `setFolderPath` as an updater, it works on the folder picked by then, not on
        // the one from when the effect was set up.
        const pathNow = (path: string) => afterMove(path, from, to);
        setFolderPath(pathNow);
        const now = requestAt(about, pathNow);
        // `requestAt` builds a new object each time, so places are compared, not objects. A move
        // elsewhere then leaves the overlay's request as it is.
        if (placeOf(now) !== placeOf(about)) aiFolderOverlay.set(now);
      }),
    [about],
  );

  // The file is asked about first, so a request with both `focusFile` and `changesFolder` counts
  // as one about the page.
  const subject = about.focusFile ? 'page' : about.changesFolder ? 'folder' : 'new';
  // A path equal to the slug is the workspace's root, which is shown under the workspace's name.
  const folder = about.folderPath === workspace?.slug ? workspaceName : leafOf(about.folderPath);
  const name = about.focusFile ? displayNameOf(about.focusFile.path) : folder;
  // Chooses the placeholder and the ideas. All picture formats share the words for 'image'.
  const topic = subject !== 'new' ? subject : isPicture(format) ? 'image' : format;
  const prompt = text.trim();

  // The text to store: what was half-typed before, then the field's words on a new line. "Add the
  // pric" and "Make it shorter" are stored as two lines; with an emptied field "Add the pric"
  // stays alone, and equal words are stored once.
  const withHalfTyped = (words: string): string => {
    const isSame = halfTyped.trim() === words.trim();
    return isSame ? words : [halfTyped, words].filter((some) => some.trim()).join('\n');
  };
  const write = (next: string): void => {
    setText(next);
    keepRequest(about, withHalfTyped(next));
  };
  const send = (): void => {
    // Enter reaches this even while the button is disabled, so the same conditions are checked
    // again. `send` itself is handed over as the retry.
    if (!prompt || isBusy || isRequestRefused(about, send)) return;
    // Only something new takes the picked folder and format; a change goes out exactly as the
    // panel was opened for it.
    const request = subject === 'new' ? { ...about, folderPath, visualFormat: format } : about;
    // Stored before closing, so the words are there if the guard holds the request back or the run
    // fails.
    keepRequest(about, withHalfTyped(prompt));
    sendAttached();
    onClose();
    guardCreate(async (placeNow) => {
      // `from` is where the words wait, `to` is where the thing is made. They differ once another
      // destination is picked, and both go through `placeNow` because the paths may have changed
      // by the time this runs.
      const [from, to] = [requestAt(about, placeNow), requestAt(request, placeNow)];
      // A reload takes away neither of them while Vyr is at work.
      keepRequest(from, withHalfTyped(prompt));
      const isDone = await sendRequest(to, prompt);
      // `sendRequest` clears up and keeps materials at `to`, while the panel looks at `from`. So
      // the sent prompt is taken out here too, or the materials are brought back to where the
      // panel will look for them.
      if (isDone) forgetRequest(from, prompt);
      else keepMaterials(from, unsentMaterials(to));
    }, 'panel');
  };
  const Icon = about.focusFile ? FileText : Folder;

  return (
    <QuietDialog
      title={t(`aiPanel.title.${subject}`)}
      subtitle={
        subject === 'new' ? (
          <DestinationPicker folderPath={folderPath} onPick={setFolderPath} />
        ) : (
          <span className="vp-place">
            <Icon size={15} aria-hidden="true" />
            <span>{t(`aiPanel.place.${subject}`, { name })}</span>
          </span>
        )
      }
      testId="ai-folder-panel"
      width={580}
      onClose={onClose}
      footer={
        <>
          <p className="vp-note" id={noteId} role="status" data-busy={isBusy || undefined}>
            {t(isBusy ? 'aiPanel.busy' : 'aiPanel.keys')}
          </p>
          <QuietGhost onClick={onClose}>{t('common.cancel')}</QuietGhost>
          <QuietPrimary className="vp-send" disabled={!prompt || isBusy} onClick={send}>
            {t(subject === 'new' ? 'aiPanel.create' : 'aiPanel.change')}
            <ArrowUp size={16} aria-hidden="true" />
          </QuietPrimary>
        </>
      }
    >
      {subject === 'new' && !isMedia(format) && <FormatChoice value={format} onChange={setFormat} />}
      <label className="vp-request">
        <AiMark size={22} tone="brand" state={isBusy ? 'working' : 'idle'} />
        <RequestField
          ref={field}
          data-autofocus=""
          aria-label={t(`aiPanel.label.${subject === 'new' ? 'new' : 'change'}`)}
          aria-describedby={noteId}
          placeholder={t(`aiPanel.hint.${topic}`)}
          value={text}
          onChange={(event) => write(event.target.value)}
          // Under a finger, Enter is the only way to a new line.
          onSend={isTouchDevice() ? undefined : send}
        />
      </label>
      {workspace && !inPrivateMode() && !(subject === 'new' && isPicture(format)) && (
        <MaterialsBar
          isForCreate={subject === 'new'}
          wsSlug={workspace.slug}
          selectedIds={attached}
          onSelectedIdsChange={(ids) => setAttachments({ ids, wsSlug: workspace.slug })}
        />
      )}
      <Ideas
        ideas={t(`aiPanel.ideas.${topic}`).split('|')}
        isOffered={prompt === ''}
        onPick={(idea) => {
          // Goes through `write`, so a picked idea is stored like typed words. The list turns
          // inert as soon as there is a prompt, hence the focus moves to the field.
          write(idea);
          field.current?.focus();
        }}
      />
    </QuietDialog>
  );
}

/** Chosen at the door, and nothing that a page could be instead. */
function isMedia(format: string | undefined): boolean {
  return format === 'video' || isPicture(format);
}

/**
 * A focused file's path stands for the place, so a move that leaves that path alone doesn't count
 * as a change.
 */
const placeOf = ({ folderPath, focusFile }: AiFolderRequest): string => focusFile?.path ?? folderPath;

/** A guest who has made an account meanwhile finds their folders at another address, and others get another name. */
function requestAt(about: AiFolderRequest, placeNow: (path: string) => string): AiFolderRequest {
  const { folderPath, focusFile } = about;
  return {
    ...about,
    folderPath: placeNow(folderPath),
    focusFile: focusFile && { ...focusFile, path: placeNow(focusFile.path) },
  };
}

/**
 * Kinds with any other intent get no radio button; video and pictures come in through
 * `visualFormat` instead.
 */
const PAGES = CREATE_KINDS.filter((kind) => [null, 'form'].includes(KIND_NAMES[kind].intent));

function FormatChoice(props: { value: string; onChange(format: string): void }): ReactNode {
  const { value, onChange } = props;
  const { t } = useTranslation();
  // Radio buttons with the same name exclude each other, so each rendered group gets a name of its
  // own.
  const group = useId();
  return (
    <div className="vp-formats" role="radiogroup" aria-label={t('aiPanel.formats')}>
      {PAGES.map((kind) => {
        const { format } = KIND_NAMES[kind];
        const Icon = KIND_ICON[kind];
        return (
          <label key={kind}>
            <input type="radio" name={group} checked={format === value} onChange={() => onChange(format)} />
            <Icon size={17} aria-hidden="true" />
            {t(`aiPanel.format.${format}`)}
          </label>
        );
      })}
    </div>
  );
}

/** They keep their room once the person writes, so that nothing jumps. */
function Ideas(props: { ideas: string[]; isOffered: boolean; onPick(idea: string): void }): ReactNode {
  const { t } = useTranslation();
  return (
    <ul className="vp-ideas" aria-label={t('aiPanel.examples')} inert={!props.isOffered}>
      {props.ideas.map((idea) => (
        <li key={idea}>
          <Chip onClick={() => props.onPick(idea)}>{idea}</Chip>
        </li>
      ))}
    </ul>
  );
}

/** Back may lead out of the workspace that the request is about. */
function useCloseOnOtherWorkspace(workspaceId: string | undefined, close: () => void): void {
  // The setter is left out on purpose of the hook: this stays the id from the first render, and a
  // workspace that becomes undefined closes the panel as well.
  const [openedIn] = useState(workspaceId);
  useEffect(() => {
    if (workspaceId !== openedIn) close();
  }, [workspaceId, openedIn, close]);
}

/** What waited here when a door came with other words. A request that has come back to be changed has waited itself. */
function typedBeforeDoor(about: AiFolderRequest): string {
  const words = about.initialPrompt?.trim();
  const kept = unsentRequest(about).trim();
  // Without words from the door, the field itself shows what waited, so nothing is left over to
  // join to it.
  if (!words) return '';
  // Kept "Add the pric\nMake it shorter" with the door's "Make it shorter" gives "Add the pric".
  // Kept words equal to the door's give an empty string, and a text with another ending is
  // returned whole.
  return kept.endsWith(words) ? kept.slice(0, -words.length).trim() : kept;
}
