// The page that a window opens on loads beside the app's own code, not after it. The start page asks for the file and
// begins its frame, out of sight; `page-ahead.ts` hands both to the app once that is here.

/** What the start page leaves on the window. */
export interface PageAhead {
  /** Drive path. */
  path: string;
  /** The file's answer, from before the frame has read it: the app's copy of a page is never newer than its frame. Null once taken. */
  text: Promise<unknown> | null;
  frame: HTMLIFrameElement;
  /** What the frame has said so far, and that it has loaded. */
  heard: Event[];
  /** What was pressed before the app could hear it. Null once taken. */
  keys: KeyboardEvent[] | null;
  /** Nothing more is kept of it, and it is somebody else's. */
  leave: AbortController;
}

/**
 * Written into the head of the start page, where it stands alone. A page with a draft waits, and only what is typed for it is
 * kept: its last words may not be in the file. A deck that opens on a slide waits, too.
 */
export function beginPage(
  sandbox: string,
  features: Record<'own' | 'byOthers', string>,
  addressHeader: string,
): void {
  const named = /^\/app\/([^/]+\/.+\.html?)$/i.exec(location.pathname)?.[1];
  // Other browsers load a frame anew when it is moved.
  if (!named || !('moveBefore' in document)) return;
  if (/\/preview\//.test(named) || /[?&]slide=/.test(location.search)) return;
  const frame = document.createElement('iframe');
  frame.setAttribute('sandbox', sandbox);
  frame.style.cssText = 'position:fixed;inset:0;width:100%;height:100%;border:0;visibility:hidden';
  const early = document.querySelector<HTMLMetaElement>('meta[name="lx-frame"]')?.content;
  if (early) {
    // A browser takes long to begin a process: on the page's own host, it does so while the file is asked for. The first look
    // into storage takes long, too, and comes after it.
    const first = frame.cloneNode() as HTMLIFrameElement;
    first.src = early;
    document.documentElement.append(first);
    const end = () => first.remove();
    frame.addEventListener('load', end);
    setTimeout(end, 5000);
  }
  try {
    const parts = named.split('/').map((part) => decodeURIComponent(part));
    const path = parts.join('/');
    const hasDraft = localStorage.getItem('lx_draft_index')?.includes(JSON.stringify(path));
    const hasLeft = sessionStorage.getItem('veskarune_explicit_logout');
    const isKnown =
      localStorage.getItem('veskarune_token') ||
      localStorage.getItem('lx_session') ||
      /\blx_session=1/.test(document.cookie);
    if (hasLeft || !isKnown) return;

    const leave = new AbortController();
    const { signal } = leave;
    const heard: Event[] = [];
    const keys: KeyboardEvent[] = [];
    const keep = (event: KeyboardEvent) => {
      keys.push(event);
      // The page has a search of its own.
      if (event.key === 'f' && event.ctrlKey !== event.metaKey) event.preventDefault();
    };
    addEventListener('keydown', keep, { signal });
    // A page takes the keyboard out of sight, too, and would hear the password of somebody who has to sign in first.
    const giveWay = ({ target }: Event) => {
      if (!(target as Element).closest?.('input, textarea, [contenteditable], dialog, [role$="dialog"]'))
        return;
      leave.abort();
      frame.remove();
      keys.length = 0;
    };
    addEventListener('focusin', giveWay, { signal });
    const begin = ({ headers }: Response) => {
      if (signal.aborted) return;
      // The address at the page's own host. The other one is sent on there.
      frame.src =
        headers.get(addressHeader) ?? `/api/v1/preview/${parts.map(encodeURIComponent).join('/')}?mode=edit`;
      addEventListener('message', (event) => event.source === frame.contentWindow && heard.push(event), {
        signal,
      });
      frame.addEventListener('load', (event) => heard.push(event), { signal });
      (document.body ?? document.documentElement).append(frame);
      // Whatever has come of the app: nobody waits for it any more.
      setTimeout(() => signal.aborted || frame.remove(), 30_000);
    };
    const read = async () => {
      const answer = await fetch(`/api/v1/files/${encodeURIComponent(path)}`, {
        credentials: 'include',
        headers: { [addressHeader]: 'edit' },
        signal: AbortSignal.timeout(30_000),
      });
      const file = await answer.json();
      const { effectiveRole, isSystemGenerated, isByOthers, permissions = {} } = file;
      frame.allow = features[isByOthers ? 'byOthers' : 'own'];
      // Readers get a preview, in a frame of its own: here, the page's scripts would run once more, for nobody.
      const isRead = effectiveRole === 'VIEWER' || isSystemGenerated;
      if (answer.ok && !isRead && (permissions.write || permissions['element-edit'])) begin(answer);
      return file;
    };
    const text = hasDraft ? null : read().catch(() => null);
    const ahead: PageAhead = { path, text, frame, heard, keys, leave };
    Object.assign(window, { lxPageAhead: ahead });
  } catch {
    // Storage that is shut, or an address that isn't one: the app finds its way.
  }
}
