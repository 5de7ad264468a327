/*
 * Checks that an unsent comment moves along when the same open page gets another id, and stays
 * where it is when another page is opened.
 */
import { expect, onTestFinished, test } from 'vitest';
import { pageIdentity } from '../changes/page-identity.ts';
import { type LivePage, setLivePage } from '../live-page.ts';
import { commentDrafts, keepCommentDraft } from './comment-drafts.ts';
import { installCommentWidget } from './comment-widget.ts';

const page = (filePath: string) => ({ filePath, edition: 0, savedEdition: 0 }) as LivePage;
const know = (id: string | null) => pageIdentity.set({ pageId: id, publicId: id });

test('a comment that isn’t sent follows its page to another name, and no other page has it', () => {
  onTestFinished(installCommentWidget());
  onTestFinished(() => {
    setLivePage(null);
    know(null);
    localStorage.clear();
  });
  setLivePage(page('w/plan.html'));
  know('plan');
  keepCommentDraft('plan', 'new', 'Is this the right day?');
  // The id is unknown for a moment between the two names, and the draft must survive that gap.
  know(null);
  know('old plan');
  expect([commentDrafts('plan'), commentDrafts('old plan')]).toEqual([{}, { new: 'Is this the right day?' }]);
  // Same path, but a new page object: this counts as another page, so nothing moves back.
  setLivePage(page('w/plan.html'));
  know('plan');
  expect(commentDrafts('plan')).toEqual({});
});
