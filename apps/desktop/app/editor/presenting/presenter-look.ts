// The look of the speaker's window, which has none of the shell's stylesheets. It is dark, as the room often is.

export const PRESENTER_CSS = `
* { box-sizing: border-box; }
body { margin: 0; background: #121514; color: #eceae4; font: 400 15px/1.5 system-ui, sans-serif; color-scheme: dark; }
.ps-desk {
  display: grid; grid-template: auto auto minmax(0, 1fr) auto / minmax(0, 2fr) minmax(260px, 1fr); gap: 16px 20px;
  height: 100vh; padding: 16px 20px;
}
.ps-desk > header { grid-column: 1 / -1; display: flex; align-items: center; gap: 20px; font-variant-numeric: tabular-nums; }
.ps-desk time { font-size: 28px; font-weight: 600; letter-spacing: -0.01em; }
.ps-desk select {
  min-height: 40px; max-width: 32ch; margin-inline-end: auto; padding: 0 10px; border: 0; border-radius: 8px; background: transparent;
  color: #b9c0bb; font: inherit; text-overflow: ellipsis; cursor: pointer;
}
.ps-desk select:hover { background: #eceae41a; }
.ps-desk select:focus-visible { outline: 2px solid #5cc9bd; outline-offset: 2px; }
.ps-desk option { background: #1e2221; }
.ps-now { grid-row: 2 / span 2; align-self: start; }
.ps-next { grid-column: 2; }
.ps-notes { grid-column: 2; min-height: 0; overflow: auto; }
/* A deck's own styles may say of the slide what they like: it stays in here. */
.ps-place { aspect-ratio: 16 / 9; contain: strict; border-radius: 8px; background: #1e2221; box-shadow: 0 0 0 1px #eceae41a; }
.ps-slide { height: 100%; }
.ps-desk h2 { margin: 0 0 8px; color: #9aa29d; font-size: 13px; font-weight: 600; }
.ps-notes p { margin: 0; font-size: 19px; line-height: 1.55; white-space: pre-wrap; }
.ps-notes [data-empty] { color: #9aa29d; font-size: 15px; }
.ps-end { display: grid; place-items: center; aspect-ratio: 16 / 9; margin: 0; border-radius: 8px; background: #1e2221; color: #9aa29d; }
.ps-desk > footer { grid-column: 1 / -1; display: flex; justify-content: center; gap: 8px; }
.ps-desk button {
  display: inline-flex; align-items: center; gap: 6px; min-height: 40px; padding: 0 18px; border: 0; border-radius: 999px;
  background: #eceae41a; color: inherit; font: 500 14px/1 system-ui, sans-serif; cursor: pointer;
}
.ps-desk button:hover { background: #eceae433; }
.ps-desk button:focus-visible { outline: 2px solid #5cc9bd; outline-offset: 2px; }
.ps-desk button:disabled { opacity: 0.4; cursor: default; }
.ps-desk > header button { padding: 0 11px; }
@media (max-width: 720px) {
  .ps-desk { display: flex; flex-direction: column; height: auto; min-height: 100vh; }
}`;
