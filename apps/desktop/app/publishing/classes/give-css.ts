// How the screens look on which a page is given to a class. They stand on the stream theme, which the screen brings along.

export const GIVE_CSS = `
.gc-page {
  height: 100dvh;
  padding: clamp(24px, 6vh, 72px) var(--ds-4) max(var(--ds-8), env(safe-area-inset-bottom));
  overflow-y: auto;
  background: var(--ds-ground);
}
.gc-column { width: min(760px, 100%); margin: 0 auto; }
.gc-over { margin: 0 0 var(--ds-2); color: var(--ds-ink-3); font-size: 15px; }
.gc-lede { margin: var(--ds-3) 0 0; color: var(--ds-ink-2); font-size: 17px; text-wrap: pretty; }
.gc-page .gss-head { font-size: clamp(28px, 7vw, 44px); overflow-wrap: anywhere; }
.gc-names {
  display: grid;
  grid-template-columns: repeat(auto-fill, minmax(min(100%, 170px), 1fr));
  gap: var(--ds-2);
  margin: var(--ds-6) 0 0;
  padding: 0;
  list-style: none;
}
.gc-name {
  display: flex;
  align-items: center;
  justify-content: space-between;
  gap: var(--ds-2);
  width: 100%;
  min-height: 56px;
  padding: var(--ds-2) var(--ds-4);
  border: 1px solid var(--ds-line);
  border-radius: var(--ds-radius);
  background: var(--ds-paper);
  color: var(--ds-ink);
  font: 550 17px/1.25 var(--gss-face);
  text-align: start;
  overflow-wrap: anywhere;
  cursor: pointer;
  transition: border-color var(--ds-quick), box-shadow var(--ds-quick), opacity var(--ds-calm);
}
.gc-name[data-display="system"] { font-family: var(--ds-font, system-ui); }
.gc-name:hover { border-color: var(--ds-accent); box-shadow: var(--ds-shadow-1); }
.gc-name:active { background: var(--ds-accent-soft); }
.gc-name[aria-disabled="true"] { cursor: default; opacity: 0.45; box-shadow: none; border-color: var(--ds-line); }
.gc-name[aria-busy="true"] { border-color: var(--ds-accent); background: var(--ds-accent-soft); opacity: 1; }
.gc-notice {
  margin: var(--ds-5) 0 0;
  padding: var(--ds-3) var(--ds-4);
  border-radius: var(--ds-radius);
  background: var(--ds-warn-soft);
  color: var(--ds-warn);
}
.gc-wait { display: grid; place-items: center; min-height: 40vh; color: var(--ds-ink-3); }
.gc-wait > .ds-spinner { width: 28px; height: 28px; }
`;
