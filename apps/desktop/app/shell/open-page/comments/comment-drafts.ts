// What a person has written in the comments of a page and not sent. It stays on their device until they send it or give it up.
import { COMMENT_WORDS_KEY } from '../../../core/session/kept-of-person.ts';
import { session } from '../../../core/session/session.ts';

type Drafts = Readonly<Record<string, string>>;

export function commentDrafts(pageId: string): Drafts {
  try {
    return Object(JSON.parse(localStorage.getItem(keyOf(pageId)) ?? '{}'));
  } catch {
    return {};
  }
}

/** Without words it is forgotten. */
export function keepCommentDraft(pageId: string, name: string, words: string): void {
  const { [name]: _, ...others } = commentDrafts(pageId);
  const drafts = words ? { ...others, [name]: words } : others;
  try {
    if (Object.keys(drafts).length) localStorage.setItem(keyOf(pageId), JSON.stringify(drafts));
    else localStorage.removeItem(keyOf(pageId));
  } catch {
    // It lasts as long as the page is open.
  }
}

function keyOf(pageId: string): string {
  return `${COMMENT_WORDS_KEY}${session.get().user?.id ?? ''}:${pageId}`;
}
