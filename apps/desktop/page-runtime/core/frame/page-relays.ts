/**
 * What the page itself has to say to the shell: its dashboards and its motion player post window messages, of which
 * only known fields travel on. The key that opens the list of shortcuts, and files that are dragged over it.
 */
import type { DashboardAction, MotionPlayerReport } from '#shared/frame/frame-channels.ts';
import { playOwns } from '../locks/play-objects.ts';
import { frameLog } from './frame-log.ts';
import { onHostMessage, postToHost, postToHostOr } from './host-link.ts';
import { isOverlayElement } from './runtime-chrome.ts';

export function installPageRelays(frame: Window = window): void {
  frame.addEventListener('message', (event) => {
    if (isFromThisPage(event.source, frame)) relayDashboard(event.data);
  });
  frame.addEventListener('message', (event) => {
    if (event.source === frame) relayMotion(event.data);
  });
  tellOfFiles(frame);
}

/** A picture of the page's own that is dragged carries a file, too. */
function tellOfFiles(frame: Window): void {
  let isOwn = false;
  frame.addEventListener('dragstart', () => {
    isOwn = true;
  });
  // The end is told where it began, which may be gone by then: what was dropped has left its place.
  for (const type of ['dragend', 'drop', 'pointermove'])
    frame.addEventListener(
      type,
      () => {
        isOwn = false;
      },
      true,
    );
  frame.addEventListener('dragenter', ({ dataTransfer }) => {
    if (!isOwn && dataTransfer?.types.includes('Files')) postToHost('files:over');
  });
}

/** A menu of the shell is open while the keyboard is still in the page. Escape closes it and nothing else. */
export function installPopoverKeys(frame: Window = window): void {
  let isOpen = false;
  onHostMessage('shell:popover', (popover) => {
    isOpen = popover.isOpen;
  });
  frame.addEventListener(
    'keydown',
    (event) => {
      if (!isOpen || /^(?:Shift|Control|Alt|Meta)$/.test(event.key)) return;
      isOpen = false;
      postToHost('close-context-menu');
      if (event.key !== 'Escape') return;
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    true,
  );
}

export function installShortcutsKey(): void {
  document.addEventListener('keydown', (event) => {
    if (event.key !== '?' || event.metaKey || event.ctrlKey || event.altKey || playOwns(event)) return;
    const target = event.composedPath()[0] ?? event.target;
    const focused = document.activeElement;
    if (isTypedInto(target) || isOverlayElement(target) || (focused as HTMLElement | null)?.isContentEditable)
      return;
    event.preventDefault();
    if (focused instanceof HTMLElement) focused.blur();
    postToHost('shortcuts:open');
  });
}

const DASHBOARD_ACTIONS = new Set(['open-source-form', 'build-from-data']);
const MOTION_FIGURES = [
  'play',
  'pct',
  'durationSec',
  'playedSec',
  'scenes',
  'narrated',
  'voice',
  'captions',
  'speed',
];

/** The page's own window, or a frame somewhere inside it. */
function isFromThisPage(source: MessageEventSource | null, frame: Window): boolean {
  for (let at = source as Window | null; at; at = at.parent) {
    if (at === frame) return true;
    if (at === at.parent) return false;
  }
  return false;
}

function relayDashboard(data: unknown): void {
  const message = (data ?? {}) as Partial<DashboardAction>;
  if (message.__veskaruneDashboard !== true || !DASHBOARD_ACTIONS.has(String(message.action))) return;
  const payload: DashboardAction = {
    __veskaruneDashboard: true,
    action: message.action!,
    publicId: typeof message.publicId === 'string' ? message.publicId : '',
    ...(typeof message.summary === 'string' ? { summary: message.summary } : {}),
  };
  postToHostOr(
    (error) => frameLog.warn('[dashboard-relay] failed to relay dashboard message', String(error)),
    'dashboard-action',
    payload,
  );
  frameLog.debug('[dashboard-relay] forwarded', payload.action, payload.publicId.slice(0, 8));
}

function relayMotion(data: unknown): void {
  const message = (data ?? {}) as Record<string, unknown>;
  if (message.source !== 'lx-motion' || message.type !== 'watch') return;
  const payload: MotionPlayerReport = { source: 'lx-motion', type: 'watch' };
  for (const figure of MOTION_FIGURES) {
    const value = message[figure];
    if (typeof value === 'string' || typeof value === 'number' || typeof value === 'boolean')
      payload[figure] = value;
  }
  postToHostOr(
    (error) => frameLog.warn('[motion-relay] failed to relay a player message', String(error)),
    'motion-player',
    payload,
  );
}

function isTypedInto(target: EventTarget | null): boolean {
  return (
    target instanceof HTMLElement && (target.matches('input, textarea, select') || target.isContentEditable)
  );
}
