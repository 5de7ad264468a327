// The service keeps what a conversation makes in a hidden folder of its own, until the person saves it.

export interface ChatSpacePlace {
  threadId: string;
  /** The names below the conversation's folder. */
  inner: string[];
}

/** Null for a path that lies in no conversation's folder. */
export function chatSpaceLocation(path: string): ChatSpacePlace | null {
  const [, space, , threadId = '', ...inner] = path.split('/').filter(Boolean);
  if (space !== '.chat' || inner.length === 0 || threadId.startsWith('.') || threadId === 'uploads')
    return null;
  return { threadId, inner };
}
