/*
 * Runs customizeBookingTemplate on small pieces of markup and compares the whole returned string,
 * so text that must stay is checked as strictly as text that changes. The rows cover the
 * function's steps: cards are bound to the dataset, blocks for missing details are removed or
 * emptied, and marked fields are filled or cleared.
 */
import { expect, test } from 'vitest';
import { type BookingContext, customizeBookingTemplate } from './booking-template.ts';

/**
 * The quote, the ampersand and the angle brackets show whether values are escaped. The dollar sign
 * with the ampersand in the address would bring back the matched text if the value were passed to
 * String.replace as a replacement string.
 */
const FULL: BookingContext = {
  datasetPublicId: 'ds"1',
  businessName: 'Blade & <Bloom>',
  phone: '+1 (555) 010-2000',
  email: 'hi@bloom.test',
  address: '1 Quay\n$& Town',
  hours: 'Mon to Fri',
  serviceArea: 'The harbour',
};
/**
 * Only the id is required; detailOf turns each absent detail into an empty string.
 */
const NONE: BookingContext = { datasetPublicId: 'ds1' };

/**
 * The order of the attributes matters: a field is filled only when data-field stands before
 * data-field-replace. The table's last row swaps them and expects no change.
 */
const always = (field: string, text = 'old', more = '') =>
  `<a${more} data-field="${field}" data-field-replace="always">${text}</a>`;

// A missing email or address removes its block, while hours and service-area keep their empty
// tags.
test.each<[string, string, BookingContext, string]>([
  [
    'a card takes bookings for the business',
    `<DIV data-lumivex-card='booking' data-lumivex-dataset-id="x" class="a"></DIV><div data-lumivex-card="booking"></div><div data-lumivex-card="map"></div>`,
    FULL,
    `<DIV data-lumivex-card='booking' data-lumivex-dataset-id="ds&quot;1" class="a"></DIV><div data-lumivex-card="booking" data-lumivex-dataset-id="ds&quot;1"></div><div data-lumivex-card="map"></div>`,
  ],
  [
    'a phone is dialled by its digits and shown as typed',
    always('phone-cta', 'Call', ' href="tel:000"'),
    FULL,
    always('phone-cta', '+1 (555) 010-2000', ' href="tel:+15550102000"'),
  ],
  [
    'without a mail address its block goes, and its field is empty and leads nowhere',
    `<p data-strip-if-no="email">Mail</p>${always('email', 'old', ' href="mailto:x@y"')}`,
    NONE,
    always('email', '', ' href="#"'),
  ],
  [
    'a block around a field that is always filled stays',
    `<p data-strip-if-no="phone">Call ${always('phone', 'old', ' href="tel:1"')}</p>`,
    NONE,
    `<p data-strip-if-no="phone">Call ${always('phone', '', ' href="#"')}</p>`,
  ],
  [
    'a block that can be filled later keeps its place',
    '<p data-strip-if-no="hours">Mon</p><p data-strip-if-no="service-area">Here</p>',
    NONE,
    '<p data-strip-if-no="hours"></p><p data-strip-if-no="service-area"></p>',
  ],
  [
    'a block ends with its own end tag',
    '<div data-strip-if-no="address"><div>Street</div><div>Town</div></div><p>After</p>',
    NONE,
    '<p>After</p>',
  ],
  [
    'a block that stays is looked into',
    '<div data-strip-if-no="phone"><p data-strip-if-no="email">Mail</p>Call</div>',
    { ...NONE, phone: '1' },
    '<div data-strip-if-no="phone">Call</div>',
  ],
  ['an address keeps its lines', always('address'), FULL, always('address', '1 Quay<br>$&amp; Town')],
  ['a name is text', always('title'), FULL, always('title', 'Blade &amp; &lt;Bloom&gt;')],
  [
    'what is marked in another way stays',
    '<b data-field-replace="always" data-field="phone">x</b><b data-field="phone">y</b><p data-strip-if-no="email">open',
    NONE,
    '<b data-field-replace="always" data-field="phone">x</b><b data-field="phone">y</b><p data-strip-if-no="email">open',
  ],
])('%s', (_what, html, context, expected) => {
  expect(customizeBookingTemplate(html, context)).toBe(expected);
});
