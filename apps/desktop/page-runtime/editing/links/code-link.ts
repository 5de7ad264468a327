/** The link of a QR code: whoever scans it comes to the same page as whoever presses it. */
import { QR_BLOCK_MARKER } from '#shared/exports/qr-svg.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';

/** That of the code that is selected. No caret stands in it. */
export function selectedCodeLink(): HTMLAnchorElement | null {
  return selectedElement?.matches(`[${QR_BLOCK_MARKER}]`) ? selectedElement.querySelector('a[href]') : null;
}
