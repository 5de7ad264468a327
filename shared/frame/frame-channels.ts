// Every message between the shell and a document frame: its channel, and what it carries. Both ends send and listen
// through these two tables, so a message that only one side knows does not compile. A message whose fields are
// missing or of the wrong kind is ignored by whoever receives it.

import type { FormField } from '#shared/documents/form-markup.ts';
import type { LinkSyncRequest } from '#shared/documents/intelligence/routes.ts';
import type { DocTypingPrefs } from '#shared/documents/typing-prefs.ts';
import type { DeckMotionCommand, DeckMotionReport } from '#shared/motion/deck-motion.ts';
import type { EditOp, UndoEntry } from '#shared/page/edit-operation.ts';
import type { HueRotation } from '#shared/page/hue-rotation.ts';
import type { PendingRequest, PendingState } from '#shared/page/making/pending-block.ts';
import type { SheetChartEdit } from '../charts/sheet/sheet-chart-spec.ts';
import type { AiEditLock, AiTextRange, RangeMiss } from './ai-edit.ts';
import type { ContentReport, DocDesign } from './content-report.ts';
import type { DeviceCall, DeviceCallAnswer, DeviceCallEvent } from './device-ai.ts';
import type { DocUiMessage } from './doc-ui-message.ts';
import type { CommonFormatting, ContextMenuContext, ElementSelectionDTO } from './element-selection.ts';
import type { FindQuery, FindReplacement, FindResult, FindStep } from './find-in-page.ts';
import type { FormattingState } from './formatting-state.ts';
import type { GalleryConfig } from './gallery-config.ts';
import type { Pasted } from './pasted.ts';
import type { FrameDocMeta, FrameReportStamp, FrameStanding } from './report-stamp.ts';
import type { ToolbarAction } from './toolbar-action.ts';
import type { TypedCell } from './typed-cell.ts';

/** Frame to shell. Each message carries one payload, or none. */
export interface FrameToHost {
  /** The runtime of a page that is edited has started, before the page's body is there. What it is told by then waits for that. */
  'frame:begun': undefined;
  /** The runtime has started and the page's body is there, as that revision of the file has it, with what its scripts have drawn. */
  'frame:ready': FrameStanding & { commands?: string[]; revision?: string | undefined; isDrawn?: boolean };
  /** Answers "frame:draw". */
  'frame:drawn': undefined;
  /** Answers "apply-remote-operation": whatever is reported from now on knows of these cells. */
  'frame:took-cells': FrameStanding;
  /** What is reported next is a change by itself, however quickly it follows the last one. */
  'change:begins': undefined;
  /** The page has the keyboard again, for the n-th time. Answered by "keyboard:yours" with the same number. */
  'keyboard:here': number;
  /** Answers "keyboard:offered" with the same number. */
  'keyboard:wanted': number;

  'element-selected': ElementSelectionDTO;
  /** Empty when a multi-selection ends with nothing in its place. */
  'elements-selected': ElementSelectionDTO[];
  /** What several selected elements have in common; follows "elements-selected" and every edit of them. */
  'elements-formatting': CommonFormatting;
  'element-deselected': undefined;
  'multi-select:exited': { reason: 'empty' | 'esc' };
  'context-menu': ContextMenuContext;
  'close-context-menu': undefined;
  'cursor-position': { elementId: string | null };
  'text-selection-changed': { selectedText: string; hasSelection: boolean };
  'exit-edit-mode': undefined;
  'link-navigate': string;
  /** A page that is only looked at has loaded: its path and query. */
  'frame:went': string;
  /** Answers "page:where", and is told whenever the person rests after scrolling. */
  'page:reading-at': ReadingPlace;
  /** Answers "page:where-written"; null where nobody writes. */
  'page:writing-at': WritingPlace | null;
  /** On a touch screen: somebody reads on or writes, and what floats over the page is in their way. */
  'page:reads-on': boolean;
  /** A dialog stands open in the page, which what floats over that must not cover. */
  'page:dialog': boolean;
  'shortcuts:open': undefined;
  /** Escape was pressed in a page that is only looked at, and the page has no use for it. */
  'preview:escape': undefined;
  'view-zoom:metrics': ViewZoomMetrics;
  'view-zoom:key': { action: ZoomAction };
  'view-zoom:wheel': { deltaY: number; deltaMode: number; x: number; y: number };

  /** Files from elsewhere are dragged over the page, which takes none: the shell does. */
  'files:over': undefined;
  /** The person presses keys in the page, whatever they are for, or has a menu or dialog open there; about once a second. */
  'person:typing': undefined;
  /** Escape was pressed, and nothing in the page had a use for it. */
  'person:escape': undefined;
  operation: EditOp & Partial<FrameReportStamp>;
  'content-changed': ContentReport & Partial<FrameReportStamp>;
  /** Null when it is done with or given up. */
  'sheet:typed': TypedCell | null;
  /** A comment that isn't sent yet; without words it is sent, or given up. */
  'comment:draft': { name: string; words: string };
  /** What the person says or does in the comments; the path is what follows them in the address. Answered by "comment:changed". */
  'comment:change': { id: string; method: string; path: string; body?: unknown };
  'history:applied': { dir: 'undo' | 'redo'; kind: HistoryKind };
  /** The page shall be as it was before or after it got another design, or Vyr changed it. */
  /** Answers "history:tell". */
  'history:steps': { steps: UndoEntry[] };
  'history:page-design': { stepId: string; side: 'before' | 'after' };
  'element-edit-event': ElementEditEvent;
  'undo-state': UndoState;
  'typing:flushed': { id: string };
  'insert-block:result': { requestId: string; ok: true } | { requestId: string; ok: false; reason: string };
  'formatting-state': FormattingState;
  'doc:ui': DocUiMessage;
  /** Typed in the page while what "doc:ui" has opened was on its way to the keyboard. */
  'doc:typed-ahead': { letters: string; isLeft?: boolean };
  'find:result': FindResult;
  'page-client-error': { op: string; message: string } | { kind: 'resource'; message: string; source: string };

  'deck-edit-blocked': undefined;
  'offline-edit-blocked': undefined;
  'ai-lock-acquired': AiLockRef;
  'ai-lock-conflict': { lockedBy: AiEditLock; requestedSelector: string; sessionId: string };
  'ai-lock-released': AiLockRef;
  'apply-ai-edit:range-missed': { sessionId: string; why: RangeMiss };
  'apply-ai-edit:overflow': { sessionId: string };

  'comment:element-positions': CommentElementPosition[];
  'comment:viewport-elements': string[];
  'dashboard-action': DashboardAction;
  'motion-player': MotionPlayerReport;
  'autoloop:response': { requestId: string; result?: unknown; error?: string };
  'page-script-error': PageScriptError;

  'doc:reading': { id: string };
  'placeholder:count': { count: number };
  'open-equation-editor': { selector: string; tex: string; display: 'inline' | 'block' };
  /** `done` is how many replacements found their place. */
  'page-intel:replaced': { req: string; done: number };
  'linked:applied': { req: unknown; ok: boolean; vars: unknown; pairs: unknown };
  /** A linked value says something else now, in all its places. */
  'linked:changed': { label: string; was: string; now: string };
  /** One block of a translation pair has changed: how does the other one read now? Answered by "linked:synced". */
  'linked:sync': { req: string } & Pick<LinkSyncRequest, 'from' | 'to'>;
  'form:mint-request': {
    formId: string;
    fields: FormField[];
    title: string;
    datasetId?: string;
    writeKeyId?: string;
  };
  /** A quiz or a form was pasted, and has no script that sends its answers. Answered by "form:connected". */
  'form:connect': { name: string; title: string; markup: string };
  /** A reader records themselves in a page that has no microphone. Answered by "recorder:told". */
  'recorder:record': undefined;
  'recorder:stop': undefined;
  /** The answers by the names of the form's controls. */
  'form:submitted': { data: Record<string, unknown> };
  'gallery:config-open': GalleryConfig;
  'booking:config-open': { cssSelector: string; widgetId: string | null };
  /** A pasted picture whose site keeps it from other pages. Answered by "picture:fetched", unless it can't be had. */
  'picture:fetch': { address: string };
  /** A film, sound or picture that was pasted stays in the folder of the page that it comes from. */
  'picture:left': undefined;
  'image-regen-request': { cssSelector: string; currentSrc: string };
  'open-media-gallery': { mediaType: string; intent: 'edit-source' | 'insert'; currentSrc?: string };
  /** A picture that was chosen for the document's cover, as a data address. */
  'doc-cover:upload': { name: string; type: string; dataUrl: string };
  'doc-cover:draw': { brief: string; lang: string };
  /** True while the person types in the paper, "page" after a press on the desk around it. */
  'doc:writing': boolean | 'page';
  'sheet-chart:edit': SheetChartEdit;
  'deck:active': { index: number };
  'deck:motion': DeckMotionReport;
  'deck:box': { boxId: string; animated: boolean } | null;
  'deck:state': DeckState | null;
  /**
   * The player's counter: the answer to "deck:drive" `read`, and without an id whenever the slide changes, or what it shows.
   * `away` are the parts that it isn't showing at the moment.
   */
  'deck:counter': { id: string; text: string; away?: number[] };
  /** How far a presented slide is scrolled. */
  'deck:scroll': { x: number; y: number };
  'doc:draw-mode': { editing: boolean };
  /** `ops` is how many were applied. */
  'motion:applied': { seq: number; ok: boolean; reason?: string; ops?: number };
  'ai-target': AiTarget | null;
  'ai-target:run': { prompt: string; context: unknown };
  'doc:insert-menu': undefined;
  'doc:insert-menu-type': { key: string };
  'editor-ai:event': Record<string, unknown>;
  /** The person turned suggestions off in the page. */
  'autocomplete:off': undefined;
  /** Makes the element of a placeholder. `ele` is the placeholder's element id, which the element keeps. */
  'element-create:request': PendingRequest & { ele?: string };
  /** The job of a placeholder that came with the page goes on. */
  'element-create:follow': { pendingId: string; jobId: string; ele?: string };
  'element-create:stop': { pendingId: string };
  /** The person chose something that can't be made here. */
  'element-create:unavailable': { kind: string; source?: string };

  /** Answers "get-fresh-context"; null when the selector finds nothing. */
  'fresh-context': { requestId: string; context: ElementSelectionDTO | null };
  'ai-device:call': DeviceCall;
}

/** Shell to frame: the arguments of each message. */
export interface HostToFrame {
  /** The frame is in sight, and says when its page is, too. */
  'frame:draw': [];
  /** Whatever the shell had sent before has arrived. */
  'keyboard:yours': [asked: number];
  /** The page is about to get the keyboard, and says when it is done with whatever it was sent before. */
  'keyboard:offered': [offer: number];
  /** The person presses something of the shell while the page has the keyboard. */
  'shell:pressed': [];
  'set-editor-readonly': [state: { readOnly: boolean; reason?: string }];
  'gen-lock:set': [state: { locked: boolean; message?: string }];
  'doc:design': [change: { design: DocDesign | null }];
  /** The page was renamed or moved: `path` is the path of its address from now on. */
  'page:moved': [place: { path: string }];
  /** `doors` names the shell's own screens that the tools of the page can lead to. */
  'doc:configure': [switched: { enabled: boolean; doors?: string[] }];
  'deck:configure': [switched: { enabled: boolean }];
  /** Answers "doc-cover:upload" and "doc-cover:draw"; the address is relative to the page. */
  'doc-cover:result': [result: { ok: true; url: string } | { ok: false; reason: string }];
  'stage:reserve': [reserve: { bottom: number }];
  'set-i18n': [strings: Record<string, string>];
  'issues:show': [issues: { urls: string[] }];
  'multi-select:set': [choice: { selectors: string[] }];
  'discover:spotlight': [hint: { body: string; nonce?: string }];
  'doc:typing-prefs': [prefs: Partial<DocTypingPrefs>];
  'intro:try': [intro: { feature: 'suggest' | 'blocks' | 'responses'; at: 'caret' }];
  'mobile-editing:set': [state: { engaged: boolean }];

  'multi-select:enter': [];
  'lasso-select:enter': [];
  'multi-select:exit': [];
  'selection:clear': [];
  'get-fresh-context': [request: { selector: string; requestId: string }];

  'set-content': [html: string, meta: FrameDocMeta];
  /** Changed cells of a sheet come with a number, and are answered by "frame:took-cells". */
  'apply-remote-operation': [op: EditOp, meta?: FrameDocMeta];
  /**
   * Answered by "content-changed" for the whole body. Where scripts draw, it comes with the ids of elements that the shell doesn't know: only
   * these are put in.
   */
  'page:read': [ids?: string[]];
  /** Asks for the undo steps of a page that is about to be opened anew, which then goes on with them. */
  'history:tell': [];
  'history:go-on': [steps: UndoEntry[]];
  /** The page that came last has another design, or a change by Vyr: that can be undone like an edit. */
  'history:page-designed': [step: { stepId: string; isByVyr?: boolean }];
  /** Answers "history:page-design", behind the page that it asked for. */
  'history:page-shown': [answer: { hasChanged: boolean }];
  'toolbar:undo': [];
  'toolbar:redo': [];
  'object-key': [key: ObjectKey, pasted?: Pasted];
  'toolbar:action': [action: ToolbarAction];
  /** Pasted beside the page, and meant for it. */
  'page:paste': [pasted: Pasted];
  /**
   * Answered by "typing:flushed" with the same id. `isEntryKept`: the shell holds what is being typed into a cell, and the person goes
   * on with it when they come back.
   */
  'typing:flush': [request: { id: string; isEntryKept?: boolean }];
  'set-page-public-id': [publicId: string];
  'submission:new': [submission: unknown];
  'recorder:told': [told: RecorderNews];

  'acquire-ai-lock': [request: { selector?: string; sessionId: string }];
  'ai-lock:release': [request: { sessionId: string }];
  'apply-ai-edit': [edit: { cssSelector: string; newHtml: string; sessionId?: string }];
  'apply-ai-edit-multi': [edit: { edits: { selector: string; newHtml: string }[]; sessionId?: string }];
  'apply-ai-range-edit': [edit: { sessionId: string; range: AiTextRange; html: string }];
  'apply-ai-edit-done': [run: { sessionId?: string }];
  'cancel-ai-edit': [run: { sessionId?: string }];
  'lock:indicators': [locks: { elementId: string; displayName: string }[]];
  'collab:cursors': [cursors: { elementId: string; color: string; displayName: string }[]];
  'ai-target:run': [prompt: string];
  'ai-partner:configure': [setting: AiPartnerSetting];
  /** Starts the placeholder that the payload's `pendingId` names. */
  'element-create:start': [payload: unknown];
  'element-create:state': [job: { pendingId: string; state: PendingState }];
  'element-create:landed': [landed: { pendingId: string; usesRuntime?: boolean }];
  'page-edit:landed': [landed: { ids: string[]; nonce: string }];
  'autoloop:cmd': [command: { requestId: string; op: string; payload?: unknown }];

  /** Of a page that is only looked at: asks where it is being read, and takes its reader there again once it was loaded anew. */
  'page:where': [];
  'page:read-on': [place: ReadingPlace];
  /** The same for whoever writes in the page. */
  'page:where-written': [];
  'page:write-on': [place: WritingPlace];
  /** Shows the place with this id, or element id. With `takesCaret`, writing goes on there. */
  'page:go-to': [place: { id: string; takesCaret?: boolean }];

  'comment:set-panel-open': [open: boolean];
  /** A status of 0: no answer came. */
  'comment:changed': [answer: { id: string; ok: boolean; status: number; data: unknown }];
  /** The person goes through the comments by key. */
  'comment:take-keyboard': [];
  'comment:highlight': [elementIds: string[]];
  'comment:scroll-to-element': [elementId: string];
  'comment:select-element': [elementId: string];
  'comment:pulse-element': [elementId: string];
  'comment:get-element-positions': [elementIds: string[]];
  'comment:set-chrome-hidden': [hidden: boolean];
  'comment:set-view': [mode: 'expand' | 'minimize' | 'hide'];
  'mount-comment-widget': [mount: CommentWidgetMount];

  'find:highlight': [query: FindQuery];
  'find:replace': [replacement: FindReplacement];
  'find:replaceAll': [replacement: FindReplacement];
  'find:step': [step: FindStep];
  /** Something of the shell floats over the page, which keeps the keyboard: its next key closes that. */
  'shell:popover': [popover: { isOpen: boolean }];
  'doc:caret-return': [];
  'doc:insert-menu-closed': [];
  'linked:apply': [request: { req: unknown; plan: unknown }];
  'linked:unlink': [which: { vars: unknown; pairs: unknown }];
  'linked:reveal': [which: { id?: string; pairId?: string; index?: number }];
  /** Without a text when there is no answer. */
  'linked:synced': [answer: { req: string; text?: string }];
  'page-intel:spots': [spots: { quotes: string[]; light?: boolean }];
  /** Answered by "page-intel:replaced" with the same request. */
  'page-intel:replace': [change: PageIntelReplacements];
  'form:wire': [
    wiring: { formId: string; writeKey: string; datasetId?: string; writeKeyId?: string; past?: string[] },
  ];
  'form:wire-failed': [failure: { formId: string; error?: string }];
  /** `script` is markup. */
  'form:connected': [form: { name: string; script: string }];
  'picture:fetched': [answer: { address: string; picture: Blob }];
  /** Answers "form:submitted": whether the answers are stored. */
  'form:kept': [outcome: { ok: boolean }];
  'motion:op': [change: { seq: number; cmd: 'copy' | 'ops'; id?: string; ops?: unknown[]; label?: string }];
  'deck:theme-preview': [theme: { rot: HueRotation | null }];
  'deck:theme-apply': [theme: { rot: HueRotation }];
  'deck:drive': [drive: DeckDrive];
  /** Answered by "deck:motion", as long as the deck is watched. */
  'deck:motion-op': [command: DeckMotionCommand];
  /**
   * One change made in the slide or tab rail; the frame makes one undo step of it. `id` is the element id of the slide or
   * tab that the person saw at the index: others may have moved or deleted it since.
   */
  'rail:op': [
    op: { rail: 'deck' | 'tabs'; kind: string; index: number; id?: string | undefined; value?: unknown },
  ];
  'view-zoom:set': [state: ViewZoomState];

  'ai-device:answer': [answer: DeviceCallAnswer];
  'ai-device:event': [event: DeviceCallEvent];
}

/** A collaborator's operation may also come as a window message of this type, which carries it as `op`. */
export const REMOTE_OPERATION = 'apply-remote-operation';

export type FrameChannel = keyof FrameToHost;
export type HostChannel = keyof HostToFrame;

/** What follows the channel when the frame sends: the one payload, or nothing. */
export type FramePayload<C extends FrameChannel> = undefined extends FrameToHost[C] ? [] : [FrameToHost[C]];

export interface PageIntelReplacements {
  req: string;
  edits: { find: string; replace: string }[];
}

export interface AiLockRef {
  selector: string;
  sessionId: string;
  /** Of a lock that covers one element. */
  elementId?: string;
}

export type HistoryKind = 'text' | 'style' | 'insert' | 'delete' | 'move' | 'ai' | 'change';

export interface UndoState {
  lastOp: 'push' | 'undo' | 'redo';
  opType: string;
  undoDepth: number;
  elementsOnPage: number;
}

/** How an element changed, told by lengths and signatures, never by its words. */
export interface ElementEditEvent {
  eleId: string;
  source: 'MANUAL';
  editKind: string;
  beforeSig: string;
  beforeLen: number;
  /** Not there for a deletion. */
  afterSig?: string;
  afterLen?: number;
}

/** How far a page is scrolled, and which paragraphs are in sight, each with its distance from the top edge. */
export interface ReadingPlace {
  y: number;
  inSight: { words: string; top: number }[];
  /** The reader has come to the page's end. Only a page that is only read tells it. */
  isAtEnd?: boolean;
}

/** The line with the caret. */
export interface WritingPlace {
  /** Its element id. A page that is loaded anew may have others. */
  id: string;
  words: string;
  /** Where in them the caret stands. */
  at: number;
  /** They are being typed into a cell of a sheet, and not done with. */
  isBegun?: boolean;
}

export type ObjectKey = 'copy' | 'paste' | 'group' | 'ungroup';

export type ZoomAction = 'in' | 'out' | 'reset';

/** A deck gives the zoom at which its slide fits; any other page gives its own width and the frame's. */
export type ViewZoomMetrics = { fit: number } | { docW: number | null; viewW: number };

export interface ViewZoomState {
  mode: 'off' | 'frame' | 'stage';
  /** 1 is 100 %. */
  zoom: number;
  /** The point of the frame that stays where it is; the centre when missing. */
  anchor?: { x: number; y: number };
  animate?: boolean;
}

/** It records, has ended, or can't: `why` is the browser's name for that. */
export type RecorderNews = { isOn: true } | { sound: Blob } | { why: string };

export interface CommentElementPosition {
  elementId: string;
  /** From the top of the page; infinite when the element is gone. */
  top: number;
  tagName: string;
  textPreview: string;
  attrs: Record<string, string>;
}

export interface CommentWidgetMount {
  apiBase: string;
  internalPageId: string;
  scope: string;
  strings?: Record<string, string>;
  panelOpen?: boolean;
  /** The comments, which the shell has just read; null when the widget has to read them. */
  discussion?: { comments: readonly object[]; isOpen: boolean } | null;
  /** What the person has written there and not sent, by the names that "comment:draft" gave. */
  drafts?: Readonly<Record<string, string>>;
  pagePublicId?: string;
  workspaceSlug?: string;
  folderSlug?: string;
}

export interface DashboardAction {
  __veskaruneDashboard: true;
  action: 'open-source-form' | 'build-from-data';
  publicId: string;
  summary?: string;
}

export interface MotionPlayerReport {
  source: 'lx-motion';
  type: 'watch';
  [figure: string]: string | number | boolean;
}

export interface PageScriptError {
  kind: 'error' | 'unhandledrejection';
  message: string;
  source?: string;
  line?: number;
  col?: number;
  stack?: string;
  /** Errors that were swallowed since the last one sent. */
  dropped?: number;
}

/** The slides or tabs that the page is edited through, and which of them is on stage. */
export interface DeckState {
  unit: string;
  navigator: string;
  paging: string;
  count: number;
  active: number;
}

export type DeckDrive =
  | { key: string; shift?: boolean }
  | { go: number }
  | { step: number }
  | { read: string }
  | { scroll: { x: number; y: number } };

/** What Vyr may do beside the writer. Sent when the frame is ready, and at every change. */
export interface AiPartnerSetting {
  /** The person wants suggestions. */
  enabled: boolean;
  /** There is an AI to ask for them. */
  ai: boolean;
  /** False while the person hasn't agreed that words go to an AI. */
  mayAsk?: boolean;
  /** The page's path in its workspace; empty for a page that has none. */
  pagePath: string;
  /** The language of the interface. */
  locale: string;
  /** The elements that Vyr can make, by kind and source ("image|search"): "off" is shown but can't be had here. */
  rows: Record<string, 'on' | 'off'>;
}

export interface AiTarget {
  kind: 'text' | 'element';
  label: string;
  tag: string;
  /** When the person selected it. An edit may have changed its words since, and then it is told again. */
  since: number;
}
