/**
 * What a booking card shows: the kinds of appointment, the days and times that are free, and who is coming. Whoever has
 * chosen a time and given a name books it; when somebody else was quicker, the times are read again and the rest stays.
 */

import { filled, type ReaderWords } from '#shared/page/dom/reader-words.ts';
import type { BOOKING_WORDS } from '#shared/page/reader-words.ts';
import type { BookingCard, BookingWish, CardService } from '#shared/service/booking.ts';
import { part, Refusal } from './draw-blocks.ts';

/**
 * `read` is called for the first drawing, after a refusal and before another booking. What `book`
 * resolves to is ignored, but the kind of rejection matters: a `Refusal` with words means no,
 * anything else leaves open whether it was booked.
 */
export interface BookingHost {
  read(): Promise<BookingCard>;
  /** Rejects with what the service says when the time can't be had. */
  book(wish: BookingWish): Promise<unknown>;
}

type Said = ReaderWords<typeof BOOKING_WORDS>;

/**
 * Answers one element that stays the same for good: forms and the confirmation replace each other
 * inside it, so the caller inserts it once. If the first read fails, the promise rejects and the
 * caller has to say so.
 */
export async function bookingForm(host: BookingHost, coming: Promise<Said>): Promise<HTMLElement> {
  let card = await host.read();
  const said = await coming;
  const { words, language } = said;
  // The answers live here and not in the inputs, so they outlast a redraw. Service and day are
  // filled in while drawing, time and name by the visitor.
  const chosen: Partial<BookingWish> = {};
  /** Until something is booked, each try is for the same one. */
  let id = newId();
  const root = part('div', 'card');

  // Builds the whole form from `card` and `chosen`. A service that is no longer on the card gives
  // way to the first one.
  const show = () => {
    const service = card.services.find(({ name }) => name === chosen.service) ?? card.services[0];
    if (!service?.durationMinutes) return root.replaceChildren(part('p', 'empty', words.bookingNothing));
    const form = part(
      'form',
      '',
      part('h2', '', card.name),
      servicesOf(service),
      part('div', 'when', ...timesOf(service)),
      nameField(),
      part('p', 'problem', ''),
      part('button', 'book', words.bookingSend),
      ...notesOf(card, said),
    );
    form.querySelector('.problem')!.setAttribute('role', 'alert');
    form.addEventListener('submit', (event) => {
      event.preventDefault();
      void send(form);
    });
    root.replaceChildren(form);
  };

  // Also records the service it shows as chosen, since the preselected radio button fires no
  // event.
  const servicesOf = (now: CardService): Node | null => {
    chosen.service = now.name;
    if (card.services.length < 2) return part('p', 'what', factsOf(now, said));
    return choices(words.bookingWhat, 'service', 'services', now.name, card.services, {
      id: ({ name }) => name,
      words: (one) => [part('span', 'name', one.name), part('span', 'facts', factsOf(one, said, false))],
      choose(one) {
        chosen.service = one.name;
        // Only days and times are replaced, so the name field and what is typed in it stay
        // untouched.
        root.querySelector('.when')!.replaceChildren(...timesOf(one));
      },
    });
  };

  // Keeps the chosen day if this service has it and takes the first one otherwise. Pressing
  // another day replaces only the hours.
  const timesOf = ({ days }: CardService): Node[] => {
    const day = days.find(({ date }) => date === chosen.date) ?? days[0];
    if (!day) return [part('p', 'empty', words.bookingNoTime)];
    const times = part('div', 'times', hoursOf(day));
    const dates = choices(words.bookingDay, 'date', 'days', day.date, days, {
      id: ({ date }) => date,
      words: ({ date }) => [
        part('span', 'facts', shown(date, 'weekday', language)),
        part('span', 'name', shown(date, 'day', language)),
      ],
      choose: (one) => times.replaceChildren(hoursOf(one)),
    });
    return [dates, times];
  };

  const hoursOf = ({ date, times }: CardService['days'][number]): Node => {
    chosen.date = date;
    // A time survives a change of day or service only if it is offered there too. With 10:00
    // chosen, a day that has only 11:00 clears it, and the visitor must choose again.
    if (!times.includes(chosen.time ?? '')) chosen.time = undefined;
    return choices(words.bookingTime, 'time', 'hours', chosen.time, times, {
      id: (time) => time,
      words: (time) => [shownTime(time)],
      choose(time) {
        chosen.time = time;
        root.querySelector('.problem')!.textContent = '';
      },
    });
  };

  // The value comes from `chosen`, which is how the name gets into a form drawn anew after a
  // refusal.
  const nameField = (): Node => {
    const field = part('input', '') as HTMLInputElement;
    Object.assign(field, { name: 'name', autocomplete: 'name', maxLength: 60, value: chosen.name ?? '' });
    field.addEventListener('input', () => {
      chosen.name = field.value;
      root.querySelector('.problem')!.textContent = '';
    });
    return part('label', 'who', words.bookingName, field);
  };

  const send = async (form: HTMLElement) => {
    const button = form.querySelector<HTMLButtonElement>('.book')!;
    const problem = form.querySelector('.problem')!;
    const { service, date, time, name } = chosen;
    // The time is asked for before the name, and a name of blanks counts as none. An empty string
    // means that nothing is missing.
    const missing = !time ? words.bookingLacksTime : name?.trim() ? '' : words.bookingLacksName;
    problem.textContent = missing;
    if (missing) return form.querySelector<HTMLElement>(time ? '.who input' : '.hours input')?.focus();
    // `ariaDisabled` only marks the button, which keeps its focus and still submits. This line is
    // what stops a second press while the first is under way.
    if (button.ariaDisabled) return;
    // Fixed before the request, so the confirmation shows what was sent even if the visitor
    // changes the form meanwhile.
    const wish = { service: service!, date: date!, time: time!, name: name!.trim(), id };
    button.ariaDisabled = 'true';
    try {
      await host.book(wish);
      // Only a success ends the use of an id. Renewed any earlier, a repeated try would look like
      // a second booking.
      id = newId();
      showBooked(wish);
    } catch (error) {
      // A lost connection or an answer without words lands here, and the form stays as it is.
      if (!(error instanceof Refusal && error.message)) {
        // It may be booked already, and would no longer be free. The next press asks for the same.
        button.ariaDisabled = null;
        problem.textContent = words.bookingFailed;
        return;
      }
      // Others may have been quicker: what is free is asked again.
      card = await host.read().catch(() => card);
      // This replaces the form, so `button` and `problem` from above are no longer on the page.
      // The message has to be looked up in the new one.
      show();
      root.querySelector('.problem')!.textContent =
        error.status === TAKEN ? words.bookingTaken : Refusal.wordsOf(error, language) || words.bookingFailed;
      root.querySelector<HTMLElement>('.hours input')?.focus();
    }
  };

  const showBooked = ({ service, date, time, name }: BookingWish) => {
    const again = part('button', 'again', words.bookingAnother);
    again.addEventListener('click', async () => {
      card = await host.read().catch(() => card);
      // Service, day and name carry over to the next booking, but the time has to be chosen
      // afresh, even if the read failed and the old card still lists it.
      chosen.time = undefined;
      show();
    });
    const done = part(
      'div',
      'done',
      part('span', 'tick', '✓'),
      part('h2', '', filled(words.bookingDone, { name })),
      part('p', '', `${card.name} · ${service}`),
      part('p', '', `${shown(date, 'long', language)}, ${shownTime(time)}`),
      ...zoneNote(card, said),
      part('p', 'note', words.bookingChange),
      again,
    );
    // Makes the element focusable from a script. The pressed button has gone with the form, and
    // the focus would be lost with it.
    done.tabIndex = -1;
    done.setAttribute('role', 'status');
    root.replaceChildren(done);
    done.focus({ preventScroll: true });
    // The form was longer: on a phone, its head is out of sight by now.
    done.scrollIntoView({ block: 'nearest' });
  };

  show();
  return root;
}

/** The status of a refusal when somebody else was quicker. */
const TAKEN = 409;

/**
 * Browsers offer `randomUUID` only in secure contexts, so a page on plain http uses the time and a
 * random number.
 */
function newId(): string {
  return crypto.randomUUID?.() ?? `${Date.now()}-${Math.random()}`;
}

/**
 * `id` becomes the value of the radio button and decides which one is checked, so it has to differ
 * between the options.
 */
interface ChoiceWords<One> {
  id(one: One): string;
  words(one: One): (Node | string)[];
  choose(one: One): void;
}

/** A question with one answer: radio buttons that look like cards. */
function choices<One>(
  question: string,
  name: string,
  look: string,
  now: string | undefined,
  all: readonly One[],
  { id, words, choose }: ChoiceWords<One>,
): HTMLElement {
  const options = all.map((one) => {
    const input = part('input', '') as HTMLInputElement;
    // With `now` undefined, nothing is checked. Setting `checked` here fires no `change`, so
    // `choose` runs only when the visitor picks something.
    Object.assign(input, { type: 'radio', name, value: id(one), checked: id(one) === now });
    input.addEventListener('change', () => choose(one));
    return part('label', '', input, part('span', 'option', ...words(one)));
  });
  return part('fieldset', look, part('legend', '', question), part('div', 'options', ...options));
}

/**
 * Gives "Haircut · 45 min · $45" in English. A missing price is left out together with its dot,
 * but a price of 0 is shown.
 */
function factsOf({ name, durationMinutes, priceCents }: CardService, said: Said, withName = true): string {
  const price = priceCents === undefined ? '' : money(priceCents, said.language);
  return [withName && name, lengthOf(durationMinutes, said), price].filter(Boolean).join(' · ');
}

/**
 * A deposit of 0 gives no note, just like a missing one.
 */
function notesOf(card: BookingCard, said: Said): Node[] {
  const { depositCents } = card;
  const fee = depositCents && filled(said.words.bookingFee, { price: money(depositCents, said.language) });
  return [...(fee ? [part('p', 'note', fee)] : []), ...zoneNote(card, said)];
}

/** Nothing for visitors whose clocks show the same. */
function zoneNote({ timeZone }: BookingCard, { words }: Said): Node[] {
  // Compares the names of the zones, not their offsets.
  if (timeZone === Intl.DateTimeFormat().resolvedOptions().timeZone) return [];
  return [
    part('p', 'note', filled(words.bookingZone, { place: timeZone.replace(/.*\//, '').replaceAll('_', ' ') })),
  ];
}

/**
 * 45 stays 45 minutes, 90 becomes 1.5 hours, and 100 is rounded to 1.7. From 1440 minutes, a full
 * day, the words for all day are used.
 */
function lengthOf(minutes: number, { words, language }: Said): string {
  if (minutes >= 1440) return words.bookingAllDay;
  const [unit, length] = minutes < 60 ? ['minute', minutes] : ['hour', Math.round(minutes / 6) / 10];
  return new Intl.NumberFormat(language, { style: 'unit', unit }).format(length);
}

/**
 * Whole amounts go without decimals: 4500 becomes $45, while 4550 becomes $45.50.
 */
function money(cents: number, language: string): string {
  const digits = cents % 100 ? 2 : 0;
  const shown = { style: 'currency', currency: 'USD', minimumFractionDigits: digits } as const;
  return new Intl.NumberFormat(language, shown).format(cents / 100);
}

const DATE_FORMS = {
  weekday: { weekday: 'short' },
  day: { day: 'numeric', month: 'short' },
  long: { weekday: 'long', day: 'numeric', month: 'long' },
} as const;

/**
 * The date is read and formatted in UTC. In the visitor's own zone, midnight UTC would fall on the
 * day before anywhere west of Greenwich.
 */
function shown(date: string, form: keyof typeof DATE_FORMS, language: string): string {
  const format = new Intl.DateTimeFormat(language, { ...DATE_FORMS[form], timeZone: 'UTC' });
  return format.format(new Date(`${date}T00:00Z`));
}

/** With or without "AM", as the visitor is used to. */
function shownTime(time: string): string {
  // `undefined` takes the browser's locale, not the page's language. The date is only a carrier,
  // and the hour needs two digits, or the text would not parse.
  const format = new Intl.DateTimeFormat(undefined, { hour: 'numeric', minute: '2-digit', timeZone: 'UTC' });
  return format.format(new Date(`2000-01-01T${time}Z`));
}
