// Objects are selected in the page's frame while the shell may have the keyboard: after a press on a bar, say. Their
// shortcuts then reach the shell, which passes them on.
import { commandLetter } from '#shared/frame/command-letter.ts';
import { pastedBy } from '#shared/frame/dom/pasted-again.ts';
import type { ObjectKey } from '#shared/frame/frame-channels.ts';
import { isDialogOpen } from '../../core/kit/dialogs/keyboard-place.ts';
import { type SendToFrame, toEditorFrame } from '../frame/frame-target.ts';
import { onFrameReport } from './frame-reports.ts';

export interface MirrorState {
  /** The page is open for editing. */
  editing: boolean;
  /** Objects are selected in the frame. */
  hasSelection: boolean;
}

type KeyPress = Pick<KeyboardEvent, 'key' | 'code' | 'metaKey' | 'ctrlKey' | 'altKey' | 'shiftKey' | 'target'>;

/** What the key press asks of the selected objects; null when it is meant for the shell. */
export function mirroredObjectKey(
  { key, code, metaKey, ctrlKey, altKey, shiftKey, target }: KeyPress,
  { editing, hasSelection }: MirrorState,
  selectedText = '',
): ObjectKey | null {
  if (!(metaKey || ctrlKey) || altKey || !editing || isWritable(target)) return null;
  switch (commandLetter({ key, code })) {
    case 'g':
      if (!hasSelection) return null;
      return shiftKey ? 'ungroup' : 'group';
    case 'c':
      return hasSelection && !shiftKey && !selectedText ? 'copy' : null;
    case 'v':
      return shiftKey ? null : 'paste';
    default:
      return null;
  }
}

/** Works until the function that it answers is called. */
export function installMirroredKeys(isEditing: () => boolean, send: SendToFrame = toEditorFrame): () => void {
  let hasSelection = false;
  let isDrawing = false;
  let pastes = false;
  const note = (isSelected: boolean) => () => {
    hasSelection = isSelected;
  };
  const passOn = (event: KeyboardEvent) => {
    // Whatever was pressed before: no paste has come of it.
    pastes = false;
    // An open drawing has keys of its own, and so has a dialog.
    if (event.defaultPrevented || isDrawing || isDialogOpen()) return;
    const state = { editing: isEditing(), hasSelection };
    const key = mirroredObjectKey(event, state, String(document.getSelection() ?? ''));
    if (!key) return;
    // The browser would search the shell instead.
    if (key === 'group' || key === 'ungroup') event.preventDefault();
    // The browser tells of the paste next, and the bar that has the keyboard may take it.
    pastes = key === 'paste';
    if (!pastes) send('object-key', key);
  };
  const passOnPaste = (event: ClipboardEvent) => {
    if (pastes && !event.defaultPrevented) send('object-key', 'paste', pastedBy(event));
    pastes = false;
  };
  const ends = [
    onFrameReport('frame:ready', () => {
      hasSelection = false;
      isDrawing = false;
    }),
    onFrameReport('doc:draw-mode', ({ editing }) => {
      isDrawing = editing;
    }),
    onFrameReport('element-selected', note(true)),
    onFrameReport('elements-selected', (elements) => note(elements.length > 0)()),
    onFrameReport('element-deselected', note(false)),
  ];
  window.addEventListener('keydown', passOn);
  window.addEventListener('paste', passOnPaste);
  return () => {
    window.removeEventListener('keydown', passOn);
    window.removeEventListener('paste', passOnPaste);
    for (const end of ends) end();
  };
}

function isWritable(target: EventTarget | null): boolean {
  const el = target as Partial<HTMLElement> | null;
  return !!el && (el.isContentEditable === true || /^(?:input|textarea|select)$/i.test(el.tagName ?? ''));
}
