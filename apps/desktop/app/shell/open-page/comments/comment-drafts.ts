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

/** Ten long comments. A page's own scripts can tell of some as well, and must not fill the device. */
const MOST_LETTERS = 100_000;

/** Without words it is forgotten. */
export function keepCommentDraft(pageId: string, name: string, words: string): void {
  const { [name]: _, ...others } = commentDrafts(pageId);
  const drafts = words ? { ...others, [name]: words } : others;
  const text = JSON.stringify(drafts);
  if (text.length > MOST_LETTERS) return;
  try {
    if (Object.keys(drafts).length) localStorage.setItem(keyOf(pageId), text);
    else localStorage.removeItem(keyOf(pageId));
  } catch {
    // It lasts as long as the page is open.
  }
}

/** The page is known by another id now, as after a rename. */
export function moveCommentDrafts(from: string, to: string): void {
  for (const [name, words] of Object.entries(commentDrafts(from))) {
    if (!commentDrafts(to)[name]) keepCommentDraft(to, name, words);
    keepCommentDraft(from, name, '');
  }
}

function keyOf(pageId: string): string {
  return `${COMMENT_WORDS_KEY}${session.get().user?.id ?? ''}:${pageId}`;
}
