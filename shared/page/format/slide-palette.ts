// The colours of a new deck. They stand in the page itself, where a theme can turn them; the stylesheet that all decks link
// has the same for pages without any.
import { contractSelector, PRESENTATION_V1 } from './visual-contracts.ts';

export const SLIDE_PALETTE = `<style>
${contractSelector(PRESENTATION_V1)} {
  --lx-slide-paper: #ffffff;
  --lx-slide-tint: #edf4f1;
  --lx-slide-ink: #2b3833;
  --lx-slide-heading: #12211c;
  --lx-slide-muted: #5f6f69;
  --lx-slide-accent: #0b6e63;
  --lx-slide-glow: #7fd6c2;
  --lx-slide-deep: #0c2f2b;
}
</style>`;
