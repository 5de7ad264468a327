/**
 * Loads the comment widget into the frame when the shell asks for it. The widget draws the threads and writes comments;
 * it gets an access to this page's comments, handed out once while its own script runs.
 */
import type { CommentWidgetMount } from '#shared/frame/frame-channels.ts';
import { frameLog } from '../frame/frame-log.ts';
import { onHostMessage, postToHost } from '../frame/host-link.ts';
import { chromeStyle } from '../frame/runtime-chrome.ts';
import { getOrAssignElementId } from '../identity/element-ids.ts';
import { selectedElement } from '../selection/selected-element.ts';
import { leaveKeyboardToText } from '../tool-kit/tool-dialog.ts';
import { openToolPopover, type PopoverOptions, type ToolPopover } from '../tool-kit/tool-popover.ts';
import { changeComments, installCommentChanges } from './comment-changes.ts';
import { highlightCommented } from './comment-marks.ts';
import { scrollToCommented } from './comment-places.ts';
import { selectionInThing, targetsFor } from './comment-targets.ts';
import { type CommentWidget, commentWidget, keepCommentWidget } from './loaded-widget.ts';
import { askService, type ServiceAnswer } from './service-access.ts';

/** What the widget gets of the runtime. */
export interface CommentAccess {
  /** A request to this page's comments; the path is what follows them in the address: "", "/ID", "/ID/resolve". */
  ask(method: string, path: string, body?: unknown): Promise<ServiceAnswer>;
  /** Marks commented elements on the page. */
  highlight(elementIds: string[]): void;
  scrollTo(elementId: string): void;
  openPopover(options: PopoverOptions): ToolPopover;
  /** Whether the selected text lies in something that is commented on as a whole. */
  selectionInThing(): boolean;
  /** The id of what a comment would be about now; null when nothing is selected. */
  selectedElement(): string | null;
  /** The person goes on writing where they were. */
  leaveKeyboard(from: Element): void;
  /** The person closed the panel in the frame. */
  panelClosed(): void;
  /** What they have written here before and not sent, by the name that it was kept under. */
  drafts: Readonly<Record<string, string>>;
  /** Keeps unsent words; empty ones are forgotten. */
  keepDraft(name: string, words: string): void;
}

/** The window's function by which the widget makes itself known. */
export const CONNECT_COMMENTS = 'lxConnectComments';

/** On the script element that loads the widget, whose other attributes are its settings. */
export const WIDGET_LOADER_ATTR = 'data-veskarune-comment-widget';
export const PANEL_OPEN_ATTR = 'data-qz-panel-open';
export const PANEL_OPEN_EVENT = 'veskarune:set-comment-panel-open';

/** Must run before any script of the page, which could put its own function in this one's place. */
export function installCommentWidget(): void {
  Object.defineProperty(window, CONNECT_COMMENTS, { value: connect, writable: false, configurable: false });
  installCommentChanges();
  onHostMessage('mount-comment-widget', mount);
  onHostMessage('comment:set-panel-open', (open) => setPanelOpen(open === true));
  onHostMessage('comment:take-keyboard', () => commentWidget?.takeKeyboard());
  onHostMessage('comment:set-chrome-hidden', (hidden) => {
    if (hidden) chromeStyle(CHROME_HIDDEN_ID, 'comment-chrome-hidden', CHROME_HIDDEN_CSS);
    else document.getElementById(CHROME_HIDDEN_ID)?.remove();
  });
}

/** The widget tells by itself which elements the page has. */
const RECONCILE = '/reconcile';

const CHROME_HIDDEN_ID = 'qz-comment-chrome-hidden';
const CHROME_HIDDEN_CSS =
  '#veskarune-comments-host, [data-veskarune-overlay="selection-pill"] { display: none !important }';

const runningScript = Object.getOwnPropertyDescriptor(Document.prototype, 'currentScript')!.get!;
const { apply } = Reflect;
const ownOrigin = location.origin;

let accepted: CommentWidgetMount | null = null;
let loader: HTMLScriptElement | null = null;

function mount(asked: CommentWidgetMount): void {
  if (!asked?.apiBase || !asked.internalPageId) return;
  // One widget for each load of the frame. A page that is renamed meanwhile has its comments at another address.
  if (accepted) {
    accepted.internalPageId = asked.internalPageId;
    return;
  }
  // A page may name another place as the base of its addresses; the person's sign-in must not go there.
  const apiBase = asked.apiBase[0] === '/' ? ownOrigin + asked.apiBase : asked.apiBase;
  accepted = { ...asked, apiBase };
  if (document.readyState === 'loading') document.addEventListener('DOMContentLoaded', load, { once: true });
  else load();
}

function load(): void {
  if (!accepted || document.querySelector(`script[${WIDGET_LOADER_ATTR}]`)) return;
  const { apiBase, scope, internalPageId, workspaceSlug, folderSlug, pagePublicId, strings, panelOpen } =
    accepted;
  const script = document.createElement('script');
  const settings = {
    [WIDGET_LOADER_ATTR]: '1',
    'data-qz-api': apiBase,
    'data-qz-scope': scope || 'workspace',
    'data-qz-internal-page-id': internalPageId,
    'data-qz-ws': workspaceSlug,
    'data-qz-folder': folderSlug,
    'data-qz-page': pagePublicId,
    'data-qz-strings': strings && typeof strings === 'object' ? JSON.stringify(strings) : undefined,
    [PANEL_OPEN_ATTR]: panelOpen ? '1' : undefined,
    'data-veskarune-overlay': 'comment-widget',
  };
  for (const [name, value] of Object.entries(settings)) if (value) script.setAttribute(name, value);
  script.defer = true;
  script.src = `${widgetBase(apiBase)}/static/comment-widget.js`;
  loader = script;
  (document.body ?? document.documentElement).append(script);
}

/** The place of the service's own files: the API's address without the API. */
export function widgetBase(apiBase: string): string {
  return apiBase.replace(/\/api\/v\d+\/?$/, '').replace(/\/$/, '');
}

/** Answers null to everybody but the widget, and to the widget only once. */
function connect(widget: CommentWidget): CommentAccess | null {
  if (commentWidget || !loader || !accepted || apply(runningScript, document, []) !== loader) return null;
  keepCommentWidget(widget);
  const mounted = accepted;
  const pages = `${mounted.apiBase.replace(/\/$/, '')}/pages`;
  let { discussion } = mounted;
  return {
    ask(method, path, body) {
      if (discussion && method === 'GET' && path === '') {
        const data = { comments: discussion.comments, commentsWorkspaceEnabled: discussion.isOpen };
        discussion = null;
        return Promise.resolve({ ok: true, status: 200, data });
      }
      if (!/^(?:\/[\w-]+){0,2}$/.test(path)) throw new Error(`"${path}" is no path below a page's comments`);
      if (method !== 'GET' && path !== RECONCILE) return changeComments(method, path, body);
      return askService(method, `${pages}/${encodeURIComponent(mounted.internalPageId)}/comments${path}`, body);
    },
    highlight: highlightCommented,
    scrollTo: scrollToCommented,
    openPopover: openToolPopover,
    selectionInThing: () => selectionInThing(document),
    selectedElement() {
      const el = targetsFor(document, selectedElement ? [selectedElement] : [])[0];
      return el ? getOrAssignElementId(el) : null;
    },
    leaveKeyboard: leaveKeyboardToText,
    panelClosed: () => postToHost('doc:ui', { open: 'commentView', mode: 'minimize' }),
    drafts: mounted.drafts ?? {},
    keepDraft: (name, words) => postToHost('comment:draft', { name, words }),
  };
}

function setPanelOpen(open: boolean): void {
  const script = document.querySelector(`script[${WIDGET_LOADER_ATTR}]`);
  if (open) script?.setAttribute(PANEL_OPEN_ATTR, '1');
  else script?.removeAttribute(PANEL_OPEN_ATTR);
  try {
    dispatchEvent(new CustomEvent(PANEL_OPEN_EVENT, { detail: open }));
  } catch (error) {
    frameLog.warn('[comment:set-panel-open] dispatch failed:', error);
  }
}
