/** The widget's own part of the tools' look. */

export const WIDGET_CSS = `
.lxk-cm-host { position: fixed; z-index: 2147483647; inset: 0; pointer-events: none; }
.lxk-cm-panel {
  position: absolute;
  inset-block: 12px calc(12px + var(--lx-stage-reserve-b, 0px) / var(--lx-ui-zoom, 1));
  inset-inline-end: 12px;
  display: flex;
  flex-direction: column;
  width: 328px;
  border: 1px solid var(--ds-line);
  border-radius: var(--ds-radius-l);
  background: var(--ds-raised);
  box-shadow: var(--ds-shadow-2);
  pointer-events: auto;
  animation: lxk-cm-in var(--ds-slow) var(--ds-ease);
}
.lxk-cm-head { display: flex; align-items: center; gap: 4px; padding: 10px 10px 6px 16px; }
.lxk-cm-title { display: flex; flex: 1; gap: 8px; margin: 0; font-size: 15px; font-weight: 600; }
.lxk-cm-count { color: var(--ds-ink-3); font-weight: 400; }
.lxk-cm-list { display: block; flex: 1; min-height: 0; padding: 4px 8px 12px; overflow: auto; overscroll-behavior: contain; }

.lxk-cm-empty { display: grid; justify-items: center; gap: 8px; padding: 48px 24px; color: var(--ds-ink-3); text-align: center; text-wrap: balance; }
.lxk-cm-off { padding: 12px 16px; color: var(--ds-ink-3); text-wrap: balance; }
.lxk-cm-empty-title { color: var(--ds-ink); font-weight: 600; }
.lxk-cm-loading {
  display: block;
  height: 220px;
  margin: 12px 8px;
  background: linear-gradient(var(--ds-hover) 0 0) 0 0 / 60% 12px no-repeat, linear-gradient(var(--ds-hover) 0 0) 0 24px / 100% 12px no-repeat,
    linear-gradient(var(--ds-hover) 0 0) 0 44px / 80% 12px no-repeat, linear-gradient(var(--ds-hover) 0 0) 0 100px / 50% 12px no-repeat,
    linear-gradient(var(--ds-hover) 0 0) 0 124px / 100% 12px no-repeat;
}

.lxk-cm-thread { display: block; margin-bottom: 2px; padding: 8px; border-radius: var(--ds-radius); cursor: pointer; transition: background var(--ds-quick); }
.lxk-cm-thread:hover { background: var(--ds-hover); }
.lxk-cm-thread[data-active] { background: var(--ds-hover); cursor: auto; }
.lxk-cm-thread[data-resolved] { opacity: 0.65; }
.lxk-cm-thread[data-failed] { box-shadow: inset 0 0 0 1px var(--ds-danger); }
.lxk-cm-top { display: flex; align-items: flex-start; gap: 4px; }
.lxk-cm-about {
  flex: 1;
  min-width: 0;
  margin: 6px 0 0;
  padding: 0;
  padding-inline-start: 8px;
  border: 0;
  border-inline-start: 3px solid var(--ds-line-strong);
  background: none;
  color: var(--ds-ink-3);
  font-size: 13px;
  line-height: 16px;
  text-align: inherit;
  unicode-bidi: plaintext;
  white-space: nowrap;
  overflow: hidden;
  text-overflow: ellipsis;
  cursor: pointer;
}
.lxk-cm-thread[data-words] .lxk-cm-about { border-color: light-dark(#e0aa33, #e7b765); }

.lxk-cm-note { display: block; margin-top: 8px; padding-inline-start: 32px; }
.lxk-cm-by { display: flex; margin-inline-start: -32px; align-items: center; gap: 8px; }
.lxk-cm-face {
  display: grid;
  flex: none;
  place-items: center;
  width: 24px;
  height: 24px;
  border-radius: 50%;
  background: var(--ds-accent-soft);
  color: var(--ds-accent-strong);
  font-size: 12px;
  font-weight: 600;
}
.lxk-cm-name { min-width: 0; overflow: hidden; font-size: 13px; font-weight: 600; text-overflow: ellipsis; white-space: nowrap; }
.lxk-cm-time { flex: none; color: var(--ds-ink-3); font-size: 13px; }
.lxk-cm-body { display: block; margin: 2px 0 0; unicode-bidi: plaintext; white-space: pre-wrap; overflow-wrap: anywhere; }
.lxk-cm-actions { display: flex; flex-wrap: wrap; gap: 2px; min-height: 24px; margin: 0 -8px -4px; }
.lxk-cm-actions > .lxk-btn { min-height: 24px; padding: 0 8px; color: var(--ds-ink-3); font-weight: 400; }
.lxk-cm-actions > .lxk-btn[aria-pressed="true"] { color: var(--ds-accent-strong); }
.lxk-cm-actions > .lxk-btn[data-sure] { color: var(--ds-danger); font-weight: 600; }
.lxk-cm-thread:not([data-active]) .lxk-cm-actions > [data-quiet] { display: none; }
.lxk-cm-thread:not([data-active]) .lxk-cm-actions:not(:has(> :not([data-quiet]))) { display: none; }

.lxk-cm-composer { display: block; margin-top: 8px; }
.lxk-cm-field { min-height: 36px; max-height: 200px; padding: 7px 12px; field-sizing: content; line-height: 20px; resize: none; }
.lxk-cm-row { display: flex; justify-content: flex-end; gap: 4px; margin-top: 8px; }
.lxk-cm-problem { display: block; margin: 6px 0 0; color: var(--ds-danger); font-size: 13px; }

.lxk-cm-pop { width: 320px; padding: 8px; border-radius: var(--ds-radius-l); box-shadow: var(--ds-shadow-3); overflow: auto; }
.lxk-cm-pop > .lxk-cm-composer { margin: 0; padding: 4px; }
.lxk-cm-pop > .lxk-cm-thread { background: none; }
.lxk-cm-quote {
  display: block;
  margin: 4px 4px 8px;
  unicode-bidi: plaintext;
  padding-inline-start: 8px;
  border-inline-start: 3px solid light-dark(#e0aa33, #e7b765);
  color: var(--ds-ink-3);
  font-size: 13px;
  line-height: 16px;
  white-space: nowrap;
  overflow: hidden;
  text-overflow: ellipsis;
}
.lxk-cm-pill { padding: 2px; border-radius: var(--ds-round); }
.lxk-cm-pill > .lxk-btn { border-radius: var(--ds-round); }
.lxk-cm-pill .lxk-ico { color: var(--ds-accent); }
@keyframes lxk-cm-in { from { opacity: 0; transform: translateX(12px); } }

/* A finger would press what it doesn't see. */
@media (hover: hover) and (not (any-pointer: coarse)) {
  .lxk-cm-thread:not(:hover, :focus-within, [data-active], [data-resolved]) .lxk-cm-top > .lxk-btn { opacity: 0; }
  .lxk-cm-note:not(:hover, :focus-within) .lxk-cm-actions > [data-quiet] { opacity: 0; }
}
@media (max-width: 720px) {
  .lxk-cm-panel { inset: auto 0 0 0; width: auto; max-height: 62vh; border-radius: var(--ds-radius-l) var(--ds-radius-l) 0 0; box-shadow: var(--ds-shadow-3); }
  @keyframes lxk-cm-in { from { transform: translateY(24px); opacity: 0; } }
}
`;
