// What the commands of the desktop's menu do.
import { hasScreen } from '../../core/overlays/known-screens.ts';
import { closeOverlay, openOverlay, openOverlays } from '../../core/overlays/open-overlays.ts';
import { toEditorFrame } from '../../editor/frame/frame-target.ts';
import { downloadItem } from '../files/download-item.ts';
import { askForNewItem } from '../files/new-item/ask-for-new-item.ts';
import { askForUpload } from '../files/uploads/ask-for-upload.ts';
import { openFile } from '../open-page/open-file.ts';
import { flushPendingSave } from '../open-page/saving/flush-save.ts';
import { place, setPlace } from '../place/place.ts';
import { openQuickOpen } from '../place/screen-aids.tsx';
import { folderAtHand } from './folder-at-hand.ts';

export function installMenuCommands(signal: AbortSignal): void {
  const channels = Object.keys(COMMANDS) as (keyof typeof COMMANDS)[];
  for (const channel of channels)
    signal.addEventListener(
      'abort',
      window.veskarune.onMenuEvent(channel, () => void COMMANDS[channel]()),
    );
}

/** A file of the computer is opened by bringing it into the workspace. */
export function handleOpenFile(): void {
  askForUpload(folderAtHand() ?? '');
}

/** Pages save themselves; this only doesn't wait. The sign in the bar tells how it went. */
export function handleSave(): Promise<boolean> {
  return flushPendingSave();
}

/** A copy of the page, with its last words, goes to the computer. */
export async function handleSaveAs(): Promise<void> {
  const path = openFile.get()?.filePath;
  if (path) await downloadItem(path);
}

export function handleNewFile(): void {
  askForNewItem({ type: 'file', targetFolder: folderAtHand() ?? '' });
}

const COMMANDS = {
  'menu:openFile': openQuickOpen,
  'menu:openFileDialog': handleOpenFile,
  'menu:save': handleSave,
  'menu:saveAs': handleSaveAs,
  'menu:newFile': handleNewFile,
  'menu:toggleSource': () => setPlace({ sourceView: !place.get().sourceView }),
  'menu:toggleTerminal': () => togglePanel('terminal'),
  'menu:undo': () => toEditorFrame('toolbar:undo'),
  'menu:redo': () => toEditorFrame('toolbar:redo'),
  'menu:toggleAI': () => togglePanel('aiPanel'),
} as const;

function togglePanel(name: string): void {
  if (openOverlays.get().has(name)) closeOverlay(name);
  else if (hasScreen(name)) openOverlay(name);
}
