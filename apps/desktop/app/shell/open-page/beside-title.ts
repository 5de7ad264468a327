// Where words stand that were typed for a page from a template before anybody could see what it says: in a line of their own beside
// its title. Nothing of the page is lost by them, and they don't run into its words.
import type { WritingPlace } from '#shared/frame/frame-channels.ts';
import { inertTemplate } from '#shared/page/dom/inert-markup.ts';
import type { PageKind } from '#shared/page/format/page-kind.ts';
import type { FrameTarget } from '../../editor/frame/frame-target.ts';

const UP = '\uE003';

/** Answers the keys that lead there, to be pressed before the words. A sheet has them in its first cell. */
export function goBesideTitle(frame: FrameTarget, kind: PageKind, page: string): string {
  if (kind === 'sheet') return '';
  // A document opens with the caret in front of its first line.
  if (kind === 'doc') return `\n${UP}`;
  const title = titlePlace(page);
  if (title) frame.send('page:write-on', title);
  return '\n';
}

function titlePlace(page: string): WritingPlace | null {
  const words = inertTemplate(page).content.querySelector('h1, h2')?.textContent;
  return words ? { id: '', words, at: words.length } : null;
}
