// A QR code as a block of a page: whoever can't scan it presses it.
import { QR_BLOCK_MARKER, qrSvgString } from '#shared/exports/qr-svg.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';

/**
 * The pieces are joined by ";", so none of them ends with one. The styles are written inline, and
 * the block needs no stylesheet where it lands.
 */
const CARD = [
  'display:inline-block;padding:12px 12px 10px;border:1px solid #e2e8f0;border-radius:12px',
  'background:#ffffff;box-shadow:0 1px 3px rgba(15,23,42,.08);text-decoration:none;line-height:1.2',
].join(';');
const CAPTION =
  'display:block;margin-top:6px;color:#64748b;font-size:12px;font-weight:600;line-height:1.2;text-align:center';

/**
 * The address is escaped for the link's quoted attribute, but goes to the QR code as it is, since
 * a scanner would read the escapes literally.
 */
export function buildQrCodeBlockHtml(address: string): string {
  return (
    `<div ${QR_BLOCK_MARKER} contenteditable="false" style="width:100%;text-align:left">` +
    `<a href="${escapeHtml(address)}" aria-label="Scan or open this page" style="${CARD}">` +
    `${qrSvgString(address, 96)}<span style="${CAPTION}">Scan to open</span></a></div>`
  );
}
