// A bare page for one booking card.
import { escapeHtml } from '../../text/escape-html.ts';
import { DRAWN_BLOCKS } from '../drawn-blocks.ts';

export const CARDS_STYLE = '/static/profile-cards.css';

/**
 * Both arguments are escaped: the title lands in element text, and the id in a double-quoted
 * attribute that a raw quote would end early. The deferred script runs once the card's div has
 * been parsed.
 */
export function bookingHostHtml(title: string, datasetPublicId: string): string {
  return `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1, viewport-fit=cover">
<title>${escapeHtml(title)}</title>
<link rel="stylesheet" href="${CARDS_STYLE}">
<script src="${DRAWN_BLOCKS.booking.script}" defer></script>
</head>
<body>
<div data-lumivex-card="booking" data-lumivex-dataset-id="${escapeHtml(datasetPublicId)}"></div>
</body>
</html>
`;
}
