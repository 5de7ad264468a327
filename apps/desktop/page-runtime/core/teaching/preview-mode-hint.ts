/** Tells a person once, who keeps clicking buttons and links that get selected, that Preview is for using the page. */
import { isOverlayElement } from '../frame/runtime-chrome.ts';
import { h, leaveAndRemove, tkButton, tkRoot } from '../tool-kit/tool-elements.ts';
import { tr } from '../tool-kit/tool-strings.ts';
import { defineToolCss } from '../tool-kit/tool-styles.ts';

/** So many clicks on things to use, within so much time, and the hint shows. */
export const PREVIEW_HINT_CLICKS = 4;
export const PREVIEW_HINT_WINDOW_MS = 12_000;

/** Called for each click that selected something instead of using it. */
export function __maybeSurfacePreviewModeHint(target: Element): void {
  if (shown || isOverlayElement(target) || !target.closest(USABLE)) return;
  const now = performance.now();
  clicks = [...clicks.filter((at) => now - at <= PREVIEW_HINT_WINDOW_MS), now];
  if (clicks.length < PREVIEW_HINT_CLICKS) return;
  shown = true;
  showBanner();
}

const USABLE = 'button, a, input, select, textarea, label, [role="button"], [onclick]';
const STAYS_MS = 10_000;

let shown = false;
let clicks: number[] = [];

function showBanner(): void {
  defineToolCss('preview-hint', CSS_TEXT);
  const banner = tkRoot('lxk-preview-hint', 'preview-hint');
  banner.setAttribute('role', 'status');
  const words = h('span', 'lxk-preview-words');
  const [before = '', after = ''] = tr('previewHint.words').split('{preview}');
  words.append(before, h('b', '', tr('previewHint.preview')), after);
  const text = h('div', 'lxk-preview-text');
  text.append(h('b', 'lxk-preview-title', tr('previewHint.title')), words);
  const remove = () => leaveAndRemove(banner);
  banner.append(text, tkButton({ label: tr('discover.spotlightDismiss'), size: 'sm', onClick: remove }));
  document.body.append(banner);
  setTimeout(() => banner.isConnected && remove(), STAYS_MS);
}

const CSS_TEXT = `
.lxk-preview-hint {
  position: fixed;
  top: 20px;
  left: 50%;
  z-index: 2147483647;
  display: flex;
  align-items: center;
  gap: 12px;
  width: max-content;
  max-width: min(520px, calc(100vw / var(--lx-ui-zoom, 1) - 16px));
  padding: 12px 12px 12px 16px;
  border: 1px solid var(--ds-line);
  border-radius: var(--ds-radius);
  background: var(--ds-raised);
  box-shadow: var(--ds-shadow-3);
  transform: translateX(-50%);
  animation: lxk-preview-in 220ms cubic-bezier(0.22, 1, 0.36, 1);
}
.lxk-preview-text { display: block; flex: 1; min-width: 0; }
.lxk-preview-title { display: block; font-weight: 600; }
.lxk-preview-words { color: var(--ds-ink-2); text-wrap: pretty; }
.lxk-preview-words > b { color: var(--ds-ink); font-weight: 600; }
.lxk-preview-hint > .lxk-btn { color: var(--ds-accent); font-weight: 600; }
@keyframes lxk-preview-in { from { opacity: 0; transform: translate(-50%, -12px); } }
`;
