// The comments of the open page. The comment widget draws them inside the page's frame; this side loads it there, once
// for each page and each load of the frame, and opens and closes its panel.
import { COMMENT_STRINGS } from '#shared/frame/comment-strings.ts';
import type { CommentWidgetMount } from '#shared/frame/frame-channels.ts';
import { FRAME_LANGUAGE_KEY } from '#shared/frame/frame-language.ts';
import { toBcp47 } from '../../../core/words/locales.ts';
import { detectLocale, translate } from '../../../core/words/translate.ts';
import { onCommentView } from '../../../editor/comments/comment-view.ts';
import { createCommentWidgetMountGate } from '../../../editor/frame/comment-widget-gate.ts';
import { editorFrame, toEditorFrame } from '../../../editor/frame/frame-target.ts';
import { thisOpening } from '../../../editor/frame/page-opening.ts';
import { onDocUi, onFrameReport } from '../../../editor/reports/frame-reports.ts';
import { isWorkedByKey } from '../../../toolbars/tools/keyboard-inside.ts';
import { place } from '../../place/place.ts';
import { pageIdentity } from '../changes/page-identity.ts';
import { type LivePage, livePage } from '../live-page.ts';
import { commentCount, commentsAtStart } from './comment-count.ts';
import { commentDrafts, keepCommentDraft, moveCommentDrafts } from './comment-drafts.ts';
import { noteCommentsOpened } from './comments-opened.ts';
import { commentsShown } from './comments-shown.ts';

export interface CommentMountPayload extends CommentWidgetMount {
  scope: 'workspace';
  strings: Record<string, string>;
  panelOpen: boolean;
}

/** On the root while the panel is open: over a narrow page, nothing else floats then. */
const COMMENTS_SHOWN_ATTR = 'data-comments-shown';

/** Works until the function that it answers is called. */
export function installCommentWidget(): () => void {
  const gate = createCommentWidgetMountGate((pageId) => void mount(pageId));
  const showPanel = () => {
    toEditorFrame('comment:set-panel-open', commentsShown.get());
    document.documentElement.toggleAttribute(COMMENTS_SHOWN_ATTR, commentsShown.get());
  };
  const showChrome = () => hideCommentChrome(place.get().previewMode);
  let known: { page: LivePage | null; pageId: string } | null = null;
  const knowPage = () => {
    const [page, { pageId }] = [livePage(), pageIdentity.get()];
    // The open page was renamed: what is being written about it goes along.
    if (pageId && known?.page === page && known.pageId !== pageId) moveCommentDrafts(known.pageId, pageId);
    if (pageId) known = { page, pageId };
    gate.pageKnown(pageId);
  };
  let wasPreview = place.get().previewMode;
  const beginFrame = () => {
    gate.frameReady();
    if (place.get().previewMode) showChrome();
  };
  const ends = [
    onFrameReport('frame:ready', beginFrame),
    pageIdentity.subscribe(knowPage),
    commentsShown.subscribe(showPanel),
    place.subscribe(() => {
      if (place.get().previewMode === wasPreview) return;
      wasPreview = place.get().previewMode;
      showChrome();
    }),
    onDocUi(({ open, mode }) => {
      if (open !== 'commentView' || !mode) return;
      commentsShown.set(mode === 'expand');
      if (mode !== 'expand') return;
      noteCommentsOpened('commentsView');
      if (isWorkedByKey()) toEditorFrame('comment:take-keyboard');
    }),
    onFrameReport('comment:draft', ({ name, words }) => {
      const { pageId } = pageIdentity.get();
      if (pageId) keepCommentDraft(pageId, name, words);
    }),
    onCommentView((view) => commentsShown.set(view === 'expand')),
  ];
  if (editorFrame()?.isReady) beginFrame();
  knowPage();
  showPanel();
  return () => {
    for (const end of ends) end();
  };
}

/** For what others say while the page is open: its frame reads them whenever it hears how the panel stands. */
export function readCommentsAgain(): void {
  void commentCount.get().refresh?.();
  toEditorFrame('comment:set-panel-open', commentsShown.get());
}

/** A page that is shown as its readers see it has no comments around it. */
export function hideCommentChrome(isHidden: boolean): void {
  toEditorFrame('comment:set-chrome-hidden', isHidden);
}

async function mount(pageId: string): Promise<void> {
  const page = thisOpening();
  const discussion = await commentsAtStart(pageId);
  if (pageIdentity.get().pageId !== pageId) return;
  page.send('mount-comment-widget', { ...payloadFor(pageId), discussion });
}

function payloadFor(pageId: string): CommentMountPayload {
  const { publicId } = pageIdentity.get();
  return {
    // Each document's own host answers for its comments, and for no others. It also knows the person: a page's scripts
    // may hear this message.
    apiBase: '/api/v1',
    internalPageId: pageId,
    scope: 'workspace',
    strings: commentStrings(),
    panelOpen: commentsShown.get(),
    drafts: commentDrafts(pageId),
    ...(publicId ? { pagePublicId: publicId } : {}),
  };
}

function commentStrings(): Record<string, string> {
  const locale = detectLocale();
  const texts = Object.entries(COMMENT_STRINGS).map(([key, defaultValue]) => [
    key,
    translate(locale, key, { defaultValue }),
  ]);
  return { ...Object.fromEntries(texts), [FRAME_LANGUAGE_KEY]: toBcp47(locale) };
}
