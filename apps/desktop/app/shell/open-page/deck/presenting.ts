// Whether the open deck is being presented: it fills the window, and its player runs the slides.
import { editorFrame } from '../../../editor/frame/frame-target.ts';
import { place, setPlace } from '../../place/place.ts';
import { createStore } from '../../store.ts';
import { openFile } from '../open-file.ts';
import { flushPendingSave } from '../saving/flush-save.ts';

export const isPresenting = createStore(false);

let isStarting = false;

/** The presented page is read from its file, so what the person has just written is saved first. */
export async function startPresenting(): Promise<void> {
  const file = openFile.get();
  if (isStarting || isPresenting.get() || !file) return;
  isStarting = true;
  // The browser allows it only right after the press.
  void document.documentElement.requestFullscreen?.().catch(() => {});
  try {
    await flushPendingSave();
  } catch {
    // What could not be saved is a draft; the deck is shown as it was saved last.
  } finally {
    isStarting = false;
  }
  if (openFile.get()?.opening !== file.opening) return;
  wasPreview = place.get().previewMode;
  isPresenting.set(true);
  setPlace({ previewMode: true });
}

export function stopPresenting(): void {
  if (!isPresenting.get()) return;
  if (document.fullscreenElement) void document.exitFullscreen().catch(() => {});
  isPresenting.set(false);
  setPlace({ previewMode: wasPreview });
  setTimeout(() => editorFrame()?.focus());
}

/** Who may only read the deck goes on reading it. */
let wasPreview = false;
