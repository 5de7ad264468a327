// How the sheets look with which something goes on the web. They stand on the stream theme, which `PublishSheet` brings along.

export const SETUP_CSS = `
.ps-veil {
  position: fixed;
  inset: 0;
  z-index: 900;
  display: grid;
  place-items: center;
  padding: var(--ds-4);
  background: var(--ds-veil);
  animation: ps-fade var(--ds-calm) ease-out;
}
.ps-sheet {
  display: flex;
  flex-direction: column;
  width: 100%;
  max-width: 520px;
  max-height: min(90dvh, 820px);
  border-radius: var(--ds-radius-l);
  background: var(--ds-raised);
  box-shadow: var(--ds-shadow-3);
  outline: none;
  animation: ps-rise var(--ds-slow) var(--ds-ease);
}
.ps-head { display: flex; align-items: flex-start; gap: var(--ds-3); padding: var(--ds-5) var(--ds-5) var(--ds-3) var(--ds-6); }
.ps-head > div { flex: 1; min-width: 0; }
.ps-over { margin: 0; color: var(--ds-ink-3); font-size: var(--ds-text-s); }
.ps-sheet .gss-head { font-size: clamp(22px, 5vw, 28px); overflow-wrap: anywhere; }
.ps-body {
  display: flex;
  flex: 1;
  flex-direction: column;
  gap: var(--ds-4);
  min-height: 0;
  padding: var(--ds-2) var(--ds-6) var(--ds-5);
  overflow: auto;
  overscroll-behavior: contain;
}
.ps-foot {
  display: flex;
  flex-wrap: wrap;
  align-items: center;
  justify-content: flex-end;
  gap: var(--ds-2);
  padding: var(--ds-3) var(--ds-6) var(--ds-5);
  border-top: 1px solid var(--ds-line);
}
.ps-foot > [data-start] { margin-inline-end: auto; }

.ps-panel { display: grid; gap: var(--ds-4); }
.ps-choices { display: grid; gap: var(--ds-2); margin: 0; padding: 0; border: 0; min-width: 0; }
.ps-choice {
  position: relative;
  display: grid;
  grid-template-columns: auto 1fr auto;
  align-items: center;
  gap: var(--ds-1) var(--ds-3);
  padding: var(--ds-3) var(--ds-4);
  border: 1px solid var(--ds-line-strong);
  border-radius: var(--ds-radius);
  cursor: pointer;
  transition: border-color var(--ds-quick), background var(--ds-quick);
}
.ps-choice:hover { background: var(--ds-hover); }
.ps-choice.is-on { border-color: var(--ds-accent); background: var(--ds-accent-soft); }
.ps-choice:has(:focus-visible) { outline: 2px solid var(--ds-accent); outline-offset: 2px; }
.ps-choice:has(:disabled) { cursor: default; opacity: 0.6; }
.ps-choice > input { position: absolute; width: 1px; height: 1px; margin: 0; opacity: 0; pointer-events: none; }
.ps-choice > svg { color: var(--ds-ink-2); }
.ps-choice.is-on > svg { color: var(--ds-accent-strong); }
.ps-mark { width: 18px; height: 18px; border: 1.5px solid var(--ds-ink-3); border-radius: 50%; }
.is-on > .ps-mark { border: 5px solid var(--ds-accent); background: var(--ds-on-accent); }
.ps-words { display: block; min-width: 0; }
.ps-title { display: block; font-weight: 600; overflow-wrap: anywhere; }
.ps-sub { display: block; color: var(--ds-ink-2); font-size: var(--ds-text-s); line-height: 1.45; text-wrap: pretty; }

.ps-toggles { border-block: 1px solid var(--ds-line); }
.ps-toggle { display: flex; align-items: center; gap: var(--ds-4); padding: var(--ds-3) 0; cursor: pointer; }
.ps-toggle + .ps-toggle { border-top: 1px solid var(--ds-line); }
.ps-toggle > .ps-words { flex: 1; }
.ps-toggle > input {
  appearance: none;
  position: relative;
  flex: none;
  width: 38px;
  height: 22px;
  margin: 0;
  border-radius: 11px;
  background: var(--ds-ink-3);
  cursor: inherit;
  transition: background var(--ds-quick);
}
.ps-toggle > input::after {
  content: "";
  position: absolute;
  inset-block-start: 3px;
  inset-inline-start: 3px;
  width: 16px;
  height: 16px;
  border-radius: 50%;
  background: var(--ds-raised);
  transition: inset-inline-start var(--ds-quick) var(--ds-ease);
}
.ps-toggle > input:checked { background: var(--ds-accent); }
.ps-toggle > input:checked::after { inset-inline-start: 19px; }
.ps-toggle > input:disabled { opacity: 0.5; }

.ps-note { display: flex; gap: var(--ds-2); margin: 0; color: var(--ds-ink-2); font-size: 14px; text-wrap: pretty; }
.ps-note > svg { flex: none; margin-top: 3px; }
.ps-note > span { min-width: 0; overflow-wrap: anywhere; }
.ps-note[data-tone="good"] > svg { color: var(--ds-good); }
.ps-note[data-tone="warn"] > svg { color: var(--ds-warn); }
.ps-note[data-tone="bad"] { color: var(--ds-danger); }

@keyframes ps-fade { from { opacity: 0; } }
@keyframes ps-rise { from { opacity: 0; transform: translateY(12px); } }
@media (max-width: 560px) {
  .ps-veil { place-items: end stretch; padding: 0; }
  .ps-sheet {
    max-width: none;
    max-height: 92dvh;
    padding-bottom: env(safe-area-inset-bottom);
    border-radius: var(--ds-radius-l) var(--ds-radius-l) 0 0;
  }
  .ps-head { padding: var(--ds-5) var(--ds-4) var(--ds-2) var(--ds-5); }
  .ps-body { padding-inline: var(--ds-5); }
  .ps-foot { padding-inline: var(--ds-5); }
  .ps-foot > .qd-button { flex: 1; min-height: 44px; }
}
`;
