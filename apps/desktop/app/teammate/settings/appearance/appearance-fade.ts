// The screen goes softly from light to dark.
import { prefersReducedMotion } from '../../../core/kit/movement/reduced-motion.ts';
import { createLogger } from '../../../core/log/logger.ts';

const FADE = 'tiravel-theme-fade';
const APPEARANCE_FADE_MS = 240;
const FADE_CSS = `.${FADE} body, .${FADE} body * {
  transition: background-color ${APPEARANCE_FADE_MS}ms ease, border-color ${APPEARANCE_FADE_MS}ms ease,
    color ${APPEARANCE_FADE_MS}ms ease, box-shadow ${APPEARANCE_FADE_MS}ms ease !important;
}`;

let timer: ReturnType<typeof setTimeout> | undefined;

export function beginAppearanceFade(): void {
  if (typeof document === 'undefined' || prefersReducedMotion()) return;
  try {
    if (!document.getElementById(FADE)) {
      const style = document.createElement('style');
      style.id = FADE;
      style.textContent = FADE_CSS;
      document.head.append(style);
    }
    const { classList } = document.documentElement;
    classList.add(FADE);
    clearTimeout(timer);
    timer = setTimeout(() => classList.remove(FADE), APPEARANCE_FADE_MS);
  } catch (error) {
    log.warn('[appearance] fade skipped', { name: (error as Error | null)?.name });
  }
}

const log = createLogger('teammate');
