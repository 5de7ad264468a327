/** The hint that shows a newcomer what can be edited. */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';

/** Takes the hint away, once the person has found out. */
export function __hideDiscoverHint(): void {
  document.querySelector(`[${OVERLAY_ATTR}="discover-hint"]`)?.remove();
}
