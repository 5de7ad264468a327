// Whether a page gets what it asks the shell for. Its own scripts can send whatever its runtime does, at any time: what opens
// something over the window, or changes a setting of the person's, needs a press of theirs.
import type { DocUiMessage, DocUiRequest } from './doc-ui-message.ts';
import type { FrameChannel } from './frame-channels.ts';

export type PageMay =
  /** It comes without a press every day, or does nothing that anybody would mind. */
  | 'free'
  /** Only after a press. */
  | 'press'
  /** The same for what opens a dialog over the window. One press opens one. */
  | 'dialog'
  /** The same, but whoever hears it asks for the press: the page waits for an answer, or a press isn't needed for all of it. */
  | 'heard'
  /** Only the shell's own menus ask for it. */
  | 'never';

const MAY_TELL: Record<Exclude<FrameChannel, 'doc:ui'>, PageMay> = {
  'frame:begun': 'free',
  'frame:ready': 'free',
  'frame:drawn': 'free',
  'frame:took-cells': 'free',
  'change:begins': 'free',
  'keyboard:here': 'free',
  'keyboard:wanted': 'free',
  'element-selected': 'free',
  'elements-selected': 'free',
  'elements-formatting': 'free',
  'element-deselected': 'free',
  'multi-select:exited': 'free',
  'context-menu': 'free',
  'close-context-menu': 'free',
  'cursor-position': 'free',
  'text-selection-changed': 'free',
  'exit-edit-mode': 'free',
  'link-navigate': 'heard',
  'frame:went': 'free',
  'page:reading-at': 'free',
  'page:writing-at': 'free',
  'page:reads-on': 'free',
  'page:dialog': 'free',
  'shortcuts:open': 'dialog',
  'preview:escape': 'free',
  'view-zoom:metrics': 'free',
  'view-zoom:key': 'free',
  'view-zoom:wheel': 'free',
  'files:over': 'free',
  'person:typing': 'free',
  'person:escape': 'free',
  operation: 'free',
  'content-changed': 'free',
  'sheet:typed': 'free',
  'comment:draft': 'free',
  'comment:change': 'heard',
  'history:applied': 'free',
  'history:steps': 'free',
  'history:page-design': 'free',
  'element-edit-event': 'free',
  'undo-state': 'free',
  'typing:flushed': 'free',
  'insert-block:result': 'free',
  'formatting-state': 'free',
  'doc:typed-ahead': 'free',
  'find:result': 'free',
  'page-client-error': 'free',
  'deck-edit-blocked': 'free',
  'offline-edit-blocked': 'free',
  'ai-lock-acquired': 'free',
  'ai-lock-conflict': 'free',
  'ai-lock-released': 'free',
  'apply-ai-edit:range-missed': 'free',
  'apply-ai-edit:overflow': 'free',
  'comment:element-positions': 'free',
  'comment:viewport-elements': 'free',
  'dashboard-action': 'dialog',
  'motion-player': 'free',
  'autoloop:response': 'free',
  'page-script-error': 'free',
  'doc:reading': 'free',
  'placeholder:count': 'free',
  'open-equation-editor': 'dialog',
  'page-intel:replaced': 'free',
  'linked:applied': 'free',
  'linked:changed': 'free',
  'linked:sync': 'free',
  'form:mint-request': 'free',
  'form:connect': 'press',
  'form:submitted': 'free',
  'recorder:record': 'press',
  'recorder:stop': 'free',
  'gallery:config-open': 'dialog',
  'booking:config-open': 'dialog',
  'picture:fetch': 'heard',
  'picture:left': 'free',
  'image-regen-request': 'dialog',
  'open-media-gallery': 'dialog',
  'doc-cover:upload': 'free',
  'doc-cover:draw': 'heard',
  'doc:writing': 'free',
  'sheet-chart:edit': 'free',
  'deck:active': 'free',
  'deck:motion': 'free',
  'deck:box': 'free',
  'deck:state': 'free',
  'deck:counter': 'free',
  'deck:scroll': 'free',
  'doc:draw-mode': 'free',
  'motion:applied': 'free',
  'ai-target': 'free',
  'ai-target:run': 'heard',
  'doc:insert-menu': 'free',
  'doc:insert-menu-type': 'free',
  'editor-ai:event': 'free',
  'autocomplete:off': 'press',
  'element-create:request': 'heard',
  'element-create:follow': 'free',
  'element-create:stop': 'free',
  'element-create:unavailable': 'dialog',
  'fresh-context': 'free',
  'ai-device:call': 'free',
};

const MAY_OPEN: Record<DocUiRequest, PageMay> = {
  proofread: 'press',
  define: 'press',
  citations: 'press',
  signature: 'dialog',
  imageRotated: 'heard',
  menus: 'press',
  find: 'press',
  openFile: 'dialog',
  save: 'free',
  print: 'dialog',
  commentView: 'free',
  emailFile: 'never',
  emailCollaborators: 'never',
  notifySettings: 'never',
  activity: 'never',
  wordCount: 'never',
  translate: 'never',
  compare: 'never',
  dictate: 'never',
  suggestions: 'never',
  tasks: 'never',
  characters: 'dialog',
  equation: 'dialog',
  inlineEquation: 'dialog',
  paragraphBorder: 'never',
  listStart: 'never',
};

export function pageMay(channel: string, payload: unknown): PageMay {
  if (channel !== 'doc:ui') return answerIn(MAY_TELL, channel);
  const { open, auto } = (payload ?? {}) as DocUiMessage;
  // After typing, the page is proofread by itself.
  if (open === undefined || (open === 'proofread' && auto === true)) return 'free';
  return answerIn(MAY_OPEN, open);
}

function answerIn(table: Record<string, PageMay>, name: string): PageMay {
  return (Object.hasOwn(table, name) && table[name]) || 'never';
}
