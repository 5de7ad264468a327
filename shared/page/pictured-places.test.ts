/*
 * Checks which addresses a page's thumbnail may show, by resolving each picture against its page
 * and holding the result against the places worked out from that page's path.
 */
import { expect, test } from 'vitest';
import { isPictured, picturedPlaces } from './pictured-places.ts';

const FAIR = '/api/v1/preview/harbour/Spring%20fair/Plan.html';

test.each([
  [FAIR, 'media/a%20b.png', true],
  [FAIR, '/api/v1/media/raw/harbour/Spring fair/media/a.png', true],
  [FAIR, '/static/lx.css', true],
  [FAIR, '../logo.png', false],
  [FAIR, '/api/v1/media/raw/ada/Private/Payslip.png', false],
  [FAIR, '/api/v1/media/raw/harbour/Spring%20fair%2f..%2fHR/Salaries.png', false],
  [FAIR, '/api/v1/preview/harbour/Spring%20fair/..%2fHR%2fSalaries.png', false],
  [FAIR, '/api/v1/thumbnails/harbour/0123456789abcdef0123456789abcdef.jpg', false],
  ['/api/v1/preview/ada/Plan.html', 'media/a.png', true],
  ['/api/v1/preview/ada/Plan.html', 'Private/Payslip.png', false],
])('the thumbnail of %s shows %s: %s', (page, picture, isShown) => {
  // URL settles a plain '../' by itself but leaves '%2f..%2f' as it stands, so those cases reach
  // isPictured still encoded.
  const address = new URL(picture, new URL(page, 'http://app.test'));
  expect(isPictured(address, picturedPlaces(page))).toBe(isShown);
});
