/** Shows on each booking card what can be booked, and books it. */

import { readerWords } from '#shared/page/dom/reader-words.ts';
import { BLOCK_ROUTES } from '#shared/page/drawn-blocks.ts';
import { BOOKING_WORDS } from '#shared/page/reader-words.ts';
import type { BookingCard, BookingWish } from '#shared/service/booking.ts';
import { bookingForm } from './booking-form.ts';
import { bookingsLink } from './bookings-link.ts';
import { ask, type BlockDrawing, drawBlocks, isEdited, part } from './draw-blocks.ts';

/**
 * Optional, because it exists only once this script has run.
 */
declare global {
  interface Window {
    /** The editor calls it when the settings of a booking have changed. */
    __lumivexBookingRehydrate?: () => void;
  }
}

/**
 * The styles rely on the markup of `choices`: an invisible radio button covers its label, and the
 * `.option` right after it shows whether it is checked, hovered or focused.
 */
const CARD: BlockDrawing = {
  kind: 'booking',
  selector: '[data-lumivex-card="booking"], [data-lumivex-booking-id]',
  settings: ['data-lumivex-dataset-id', 'data-lumivex-booking-id'],
  css: `
    :host { display: block; }
    .card { max-width: 36rem; margin-inline: auto; font-size: 16px; line-height: 1.45; text-align: start; }
    form, .when { display: grid; grid-template-columns: minmax(0, 1fr); gap: 20px; }
    h2 { margin: 0; font: inherit; font-size: 22px; font-weight: 600; line-height: 1.25; overflow-wrap: anywhere; }
    fieldset { min-width: 0; margin: 0; padding: 0; border: 0; }
    legend, .who { padding: 0; margin-bottom: 8px; font-size: 14px; font-weight: 600; }
    .options { display: flex; flex-wrap: wrap; gap: 8px; }
    .days .options { display: grid; grid-template-columns: repeat(auto-fill, minmax(74px, 1fr)); }
    .days .option { padding-inline: 4px; }
    .services label { flex: 1 1 100%; }
    .hours .options { display: grid; grid-template-columns: repeat(auto-fill, minmax(86px, 1fr)); }
    .hours .option { padding-inline: 4px; font-size: 15px; }
    label { position: relative; display: block; }
    input[type="radio"] { position: absolute; inset: 0; width: 100%; height: 100%; margin: 0; opacity: 0; cursor: pointer; }
    .option { display: grid; align-content: center; justify-items: center; min-height: 44px; padding: 6px 14px; border: 1px solid color-mix(in srgb, currentColor 28%, transparent); border-radius: 10px; white-space: nowrap; font-variant-numeric: tabular-nums; transition: border-color 120ms, background 120ms; }
    .services .option { display: flex; flex-wrap: wrap; gap: 0 16px; align-items: center; justify-content: space-between; white-space: normal; overflow-wrap: anywhere; }
    input:hover + .option { border-color: currentColor; }
    input:checked + .option { border-color: #0f766e; background: #0f766e; color: #fff; }
    input:focus-visible + .option { outline: 2px solid #0f766e; outline-offset: 2px; }
    .name { font-weight: 600; }
    .facts, .note, .what { font-size: 14px; opacity: .85; }
    input:checked + .option .facts { opacity: 1; }
    .who input { display: block; width: 100%; min-height: 44px; margin-top: 8px; padding: 8px 12px; border: 1px solid color-mix(in srgb, currentColor 45%, transparent); border-radius: 10px; background: none; color: inherit; font: inherit; font-weight: 400; font-size: 16px; }
    .problem { min-height: 0; font-weight: 600; opacity: 1; }
    .problem:empty { display: none; }
    .book { min-height: 48px; padding: 8px 20px; border: 0; border-radius: 10px; background: #0f766e; color: #fff; font-weight: 600; cursor: pointer; }
    .book:hover { background: #0b5f59; }
    .book[aria-disabled] { opacity: .6; cursor: progress; }
    .empty { padding: 24px 16px; border: 1px dashed color-mix(in srgb, currentColor 35%, transparent); border-radius: 12px; text-align: center; }
    .done { display: grid; justify-items: center; gap: 8px; padding: 24px 0; text-align: center; outline: none; overflow-wrap: anywhere; }
    .tick { display: grid; place-items: center; width: 56px; height: 56px; border-radius: 50%; background: #0f766e; color: #fff; font-size: 28px; }
    .done .again { min-height: 44px; margin-top: 12px; }
    .manage { margin-top: 16px; font-size: 14px; text-align: center; }
    .manage a { color: inherit; }
    .ghost { height: 20rem; border-radius: 12px; background: color-mix(in srgb, currentColor 6%, transparent); }
  `,
  failed: 'bookingsFailed',
  waiting: () => part('div', 'card ghost'),
  // Runs again whenever a setting of the block changes, and then starts from a new form without
  // earlier answers.
  async draw(block) {
    // With `||`, an empty first attribute falls through to the second one.
    const id = block.getAttribute('data-lumivex-dataset-id') || block.getAttribute('data-lumivex-booking-id');
    // "bk 1" becomes "bk%201". A block without an id asks for "-", so the path keeps its last
    // segment and the service can answer.
    const route = `${BLOCK_ROUTES.booking}/${encodeURIComponent(id || '-')}`;
    // Starts loading the words while the card is being read. Form and link share this one promise.
    const said = readerWords(block, BOOKING_WORDS);
    let probe: string | undefined;
    const host = {
      async read(): Promise<BookingCard> {
        const card = await ask<BookingCard>(route);
        // Kept outside the card because the form takes only what can be booked from it. `probe`
        // has its value once `bookingForm` has resolved, as that reads the card first. Later reads
        // set it again, but by then the link has been decided on.
        probe = card.roleProbe;
        return card;
      },
      // A refused request rejects with the `Refusal` from `ask`, whose status and words the form
      // uses to tell a taken time from a failed try.
      book: (wish: BookingWish) =>
        ask(`${route}/bookings`, {
          method: 'POST',
          headers: { 'Content-Type': 'application/json' },
          body: JSON.stringify(wish),
        }),
    };
    const form = await bookingForm(host, said);
    // While the page is edited, the form takes neither presses nor focus, so nobody books by
    // accident when selecting the block.
    form.inert = isEdited();
    // The link stands beside the form, not in it, so it remains when the form gives way to the
    // confirmation. An edited page gets no link and loads no hidden frame.
    return probe && !isEdited()
      ? part('div', '', form, bookingsLink(probe, (await said).words.bookingList))
      : form;
  },
};

// Draws the cards already on the page and watches for new ones.
drawBlocks(CARD);
// A new call starts with no memory of what was drawn, so it redraws every card, even with
// unchanged attributes. It also makes the previous observer stop, so changes aren't handled twice.
window.__lumivexBookingRehydrate = () => drawBlocks(CARD);
