// Finds the frame in which the page is edited, among the frames that a part of the screen may hold.

/** The last frame that was opened for editing, else the last frame. */
export function pickEditorFrame(container: ParentNode | null | undefined): HTMLIFrameElement | null {
  const frames = [...(container?.querySelectorAll('iframe') ?? [])];
  return frames.findLast((frame) => frame.getAttribute('src')?.includes('mode=edit')) ?? frames.at(-1) ?? null;
}
