/** Comment threads as the service tells them, and what the widget works out from them. */

export interface CommentNote {
  id: string;
  body: string;
  user: { id: string; displayName: string | null; avatarUrl: string | null };
  guestName?: string | null;
  createdAt: string;
  updatedAt: string;
  permissions: {
    resolve: boolean;
    reopen: boolean;
    edit: boolean;
    delete: boolean;
    reply: boolean;
    react: boolean;
  };
  reactions: { emoji: string; count: number; mine: boolean; sample: string[] }[];
}

export interface CommentThread extends CommentNote, CommentPlace {
  resolved: boolean;
  /** None of its elements is on the page any more. */
  isDetached: boolean;
  replies?: CommentNote[];
}

/** What a comment is about: words, or whole elements. */
export interface CommentPlace {
  anchorElementId: string | null;
  anchorElementIds: string[] | null;
  anchorMode: 'TEXT' | 'CONTAINER';
  anchorText: string | null;
  anchorLabel: string | null;
  anchorContext: object | null;
}

export function anchorsOf({ anchorElementIds, anchorElementId }: CommentPlace): string[] {
  return anchorElementIds?.length ? anchorElementIds : anchorElementId ? [anchorElementId] : [];
}

/** The threads in the order of their places on the page; those without one come last, the oldest first. */
export function inPageOrder(threads: CommentThread[], placeOf: (elementId: string) => number): CommentThread[] {
  const place = new Map(
    threads.map((thread) => [
      thread,
      thread.isDetached ? Number.POSITIVE_INFINITY : Math.min(...anchorsOf(thread).map(placeOf)),
    ]),
  );
  return [...threads].sort((a, b) => {
    const [first, second] = [place.get(a)!, place.get(b)!];
    return first === second ? a.createdAt.localeCompare(b.createdAt) : first - second;
  });
}

/** The elements that open threads are about, each once. */
export function commentedElements(threads: CommentThread[]): string[] {
  const open = threads.filter((thread) => !thread.resolved && !thread.isDetached);
  return [...new Set(open.flatMap(anchorsOf))];
}
