// The comment widget is mounted in the document frame once the frame is there and the page is known, whichever comes
// last: once for every load of the frame, and once for every page.

export interface CommentWidgetMountGate {
  /** The frame has loaded; a new load has no widget yet. */
  frameReady(): void;
  /** Null while it is not known which page is open. */
  pageKnown(pageId: string | null | undefined): void;
}

export function createCommentWidgetMountGate(mount: (pageId: string) => void): CommentWidgetMountGate {
  let isReady = false;
  let known: string | null = null;
  let mounted: string | null = null;

  function attempt(): void {
    if (!isReady || !known || known === mounted) return;
    mounted = known;
    mount(known);
  }

  return {
    frameReady() {
      isReady = true;
      mounted = null;
      attempt();
    },
    pageKnown(pageId) {
      if ((pageId ?? null) !== known) {
        known = pageId ?? null;
        mounted = null;
      }
      attempt();
    },
  };
}
