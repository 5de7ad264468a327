// The shell's side of the editor's commands: most go on to the page, a few open a screen or prepare something first.
import { CANVAS_COMMANDS } from '#shared/frame/canvas-commands.ts';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { aiCallOffered } from '../../core/ai/ai-gate.ts';
import { inPrivateMode } from '../../core/ai/ai-routing.ts';
import { loadAhead } from '../../core/boot/deploy-resilience.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { hasScreen } from '../../core/overlays/known-screens.ts';
import { translateStandalone } from '../../core/words/translate.ts';
import { toEditorFrame } from '../../editor/frame/frame-target.ts';
import { aiTarget } from '../ai-runs/run-status.ts';
import { chatBuild } from '../creating/flow/chat-host.ts';
import { INTAKE_SCREEN, setIntake } from '../creating/flow/intake.ts';
import { CREATE_CALL } from '../creating/panel-calls.ts';
import { noteCommentsOpened } from '../open-page/comments/comments-opened.ts';
import { mayEdit, openFile } from '../open-page/open-file.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { openWhenMade } from '../open-page/open-when-made.ts';
import {
  beginMultiSelect,
  clearEditorSelection,
  isAnythingSelected,
  isTouchPreview,
  multiSelectMode,
  setMobileEditing,
} from './editor-selection.ts';

/** What people type into these has to be kept somewhere. */
const FORM_FIELDS: ReadonlySet<string> = new Set([
  'insertInput',
  'insertTextarea',
  'insertCheckbox',
  'insertRadio',
  'insertDropdown',
  'insertDatePicker',
  'insertContactFields',
  'insertAddressUS',
  'insertAddressIntl',
]);

const log = createLogger('toolbar');

const bookingDoors = () => import('../responses/booking-doors.ts');
const collectedData = () => import('../responses/collected-data.ts');

/** Every bar, menu and palette over a page ends here. */
export function onToolbarAction(action: ToolbarAction): void {
  const { command, value } = action;
  const page = openFile.get()?.filePath;
  if (FORM_FIELDS.has(command) && page) void loadAhead(async () => (await collectedData()).ensureDataset(page));
  if (command === 'comment') noteCommentsOpened('commentButton');
  if (command === 'insertBookingWidget') void bookingDoors().then((doors) => doors.openBookingDatasetPicker());
  else if (command === 'openDatasets') void bookingDoors().then((doors) => doors.openDatasets());
  else if (command === 'openDatasetView') void openDatasetView(String(value ?? ''));
  else if (command === CANVAS_COMMANDS.insertPresentation && canVyrMakeDecks()) void onInsertPresentation();
  else toEditorFrame('toolbar:action', action);
}

/** Puts the caret where it can be tried. A page that has only just become editable needs a moment more. */
export function tryInPage(feature: 'suggest' | 'blocks' | 'responses'): void {
  const engages = isTouchPreview();
  if (engages) setMobileEditing(true);
  setTimeout(() => toEditorFrame('intro:try', { feature, at: 'caret' }), engages ? 450 : 60);
}

/** Where she can't be asked for one, an empty one is put into the page. */
function canVyrMakeDecks(): boolean {
  return !inPrivateMode() && aiCallOffered(CREATE_CALL) && hasScreen(INTAKE_SCREEN);
}

async function onInsertPresentation(): Promise<void> {
  const file = openFile.get();
  if (file && file.permissions.write !== false) {
    if (chatBuild.get()) (await import('../creating/chat-door.ts')).releaseIdleChatRun('page');
    setIntake({
      presentationContext: { path: file.filePath },
      visualFormat: 'presentation',
      prompt: 'Create a presentation / slide deck',
    });
  } else showToast(translateStandalone('toolbar.presentationNeedsFile'), { kind: 'info' });
}

/** Lets go of what is selected and ends picking; with neither, the person begins to pick. */
export function onTogglePreview(): void {
  const file = openFile.get();
  if (!file || !mayEdit(file)) return;
  aiTarget.update((target) => (target.streaming ? target : { path: null, streaming: false }));
  if (isAnythingSelected() || multiSelectMode.get()) clearEditorSelection();
  else beginMultiSelect();
}

async function openDatasetView(value: string): Promise<void> {
  const show = openWhenMade((path) => handleOpenFilePath(path, { forceEditMode: true }));
  try {
    const { datasetViewFilePath } = await import('../responses/dataset-view.ts');
    const path = await datasetViewFilePath(value);
    if (path) await show(path);
  } catch (error) {
    log.warn('[openDatasetView] failed to open', String(error).slice(0, 120));
  }
}
