// A browser keeps every subtitle track alive that a parsed page has ever held. So an element that leaves a page for
// good gives its tracks up; one that is put back within the same task keeps them.

/** Null when the platform can't watch. */
export function watchDroppedTracks(root: Document | Element): MutationObserver | null {
  try {
    const watcher = new MutationObserver((changes) => {
      for (const { removedNodes } of changes) for (const node of removedNodes) dropTracks(node);
    });
    watcher.observe(root, { childList: true, subtree: true });
    return watcher;
  } catch {
    return null;
  }
}

function dropTracks(node: Node): void {
  if (!(node instanceof Element) || node.isConnected) return;
  for (const track of node.querySelectorAll('track')) track.remove();
}
