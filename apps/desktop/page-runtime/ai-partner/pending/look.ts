/** How the cards over placeholders look. */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { PENDING_ATTR } from '#shared/page/making/pending-block.ts';
import { chromeStyle } from '../../core/frame/runtime-chrome.ts';
import { defineToolCss } from '../../core/tool-kit/tool-styles.ts';

/**
 * Has to have run before cards are measured, since their height, and with it the room held in the
 * page, comes from these rules.
 */
export function ensureCss(): void {
  defineToolCss('pending-block', CARD_CSS);
  // A sheet of its own, because these rules meet the placeholders in the page and not the cards. A
  // figure's least height equals that of a card, so there is room before layCards has measured;
  // its rule then overrides this with the true height. Caption and paragraphs turn invisible but
  // stay in the markup.
  chromeStyle('lx-pending-host-css', 'pending-host-css', HOST_CSS);
}

/** Under the card, the placeholder itself is only room. */
const HOST_CSS = `
figure[${PENDING_ATTR}]:not([${OVERLAY_ATTR}] *) { display: block; margin: 16px 0; min-height: 92px; overflow: clip; }
[${PENDING_ATTR}]:not([${OVERLAY_ATTR}] *) > :is(figcaption, p) { opacity: 0; }
`;

/**
 * The field and its ghost share one grid cell, and the ghost's padding of 7 and 11 pixels is the
 * field's 6 and 10 plus its border of 1. Font size and line height must agree too, or the offered
 * rest would not follow on from the typed text, which the ghost repeats in transparent letters.
 * The rule for hidden is needed because display: grid would otherwise beat the attribute that
 * layCards sets. The narrow layout goes by the card's own width, not the window's. Pictures,
 * sketch and check mark lie in one cell, so their order in the markup decides which is on top.
 */
const CARD_CSS = `
.lxk-pend {
  position: absolute;
  z-index: 2147483000;
  display: grid;
  grid-template-columns: auto minmax(0, 1fr) auto;
  align-items: center;
  gap: 16px;
  min-height: 92px;
  padding: 14px 16px;
  border: 1px solid var(--ds-line-strong);
  border-radius: var(--ds-radius);
  background: var(--ds-paper);
  color: var(--ds-ink);
  box-shadow: var(--ds-shadow-1);
  container-type: inline-size;
}
.lxk-pend[hidden] { display: none; }
.lxk-pend-art {
  position: relative;
  flex: none;
  width: 80px;
  height: 62px;
  display: grid;
  place-items: center;
  overflow: hidden;
  border-radius: var(--ds-radius-s);
  background: var(--ds-accent-soft);
  color: var(--ds-accent);
}
.lxk-pend-art > svg { grid-area: 1 / 1; width: 56px; height: 44px; }
.lxk-pend-pic { grid-area: 1 / 1; width: 100%; height: 100%; object-fit: cover; }
.lxk-pend-art > .lxk-pend-check { width: 26px; height: 26px; padding: 4px; border-radius: 50%; background: var(--ds-paper); }
.lxk-pend-words { display: grid; gap: 4px; min-width: 0; }
.lxk-pend-kind { font-size: 12px; font-weight: 600; color: var(--ds-ink-3); }
.lxk-pend-about { display: -webkit-box; -webkit-box-orient: vertical; -webkit-line-clamp: 2; overflow: hidden; overflow-wrap: anywhere; }
.lxk-pend-label { font-size: 13px; color: var(--ds-ink-2); }
.lxk-pend-doors { display: flex; gap: 4px; align-items: center; }
.lxk-pend-ask { position: relative; display: grid; }
.lxk-pend-ask > * { grid-area: 1 / 1; }
.lxk-pend-field {
  width: 100%;
  min-height: 34px;
  padding: 6px 10px;
  border: 1px solid var(--ds-line-strong);
  border-radius: var(--ds-radius-s);
  background: transparent;
  resize: none;
  overflow: hidden;
  field-sizing: content;
  font-size: 14px;
  line-height: 1.45;
}
.lxk-pend-field:focus-visible { outline: 2px solid var(--ds-accent); outline-offset: -1px; }
.lxk-pend-ghost { padding: 7px 11px; white-space: pre-wrap; overflow-wrap: anywhere; pointer-events: none; font-size: 14px; line-height: 1.45; color: transparent; }
.lxk-pend-rest { color: var(--ds-ink-3); }
.lxk-pend-tab { margin-inline-start: 8px; font-size: 12px; color: var(--ds-ink-3); }
.lxk-pend-err { font-size: 13px; color: var(--ds-danger); }
.lxk-pend-dots::after { content: ""; animation: lxk-pend-dots 1.6s steps(4) infinite; }
@keyframes lxk-pend-dots { 25% { content: "."; } 50% { content: ".."; } 75% { content: "..."; } }
@keyframes lxk-pend-draw { from { stroke-dashoffset: 1; } to { stroke-dashoffset: 0; } }
@keyframes lxk-pend-in { from { opacity: 0; } }
.lxk-pend [data-fresh] { animation: lxk-pend-in var(--ds-slow) var(--ds-ease); }
.lxk-pend[data-state="running"] .lxk-pend-art > svg:not(.lxk-pend-check) [data-draw] {
  stroke-dasharray: 1;
  animation: lxk-pend-draw 1.8s var(--ds-ease) infinite alternate;
}
.lxk-pend[data-live] .lxk-pend-art > svg:not(.lxk-pend-check) { opacity: 0; }
@container (max-width: 420px) {
  .lxk-pend-art { width: 52px; height: 44px; }
  .lxk-pend-art > svg { width: 38px; height: 30px; }
}
@media (prefers-reduced-motion: reduce) {
  .lxk-pend *, .lxk-pend-dots::after { animation: none !important; }
}
`;
