/**
 * What a booking card shows: the kinds of appointment, the days and times that are free, and who is coming. Whoever has
 * chosen a time and given a name books it; when somebody else was quicker, the times are read again and the rest stays.
 */
import type { BookingCard, BookingWish, CardService } from '#shared/service/booking.ts';
import { part } from './draw-blocks.ts';

export interface BookingHost {
  read(): Promise<BookingCard>;
  /** Rejects with what the service says when the time can't be had. */
  book(wish: BookingWish): Promise<unknown>;
}

export async function bookingForm(host: BookingHost): Promise<HTMLElement> {
  let card = await host.read();
  const chosen: Partial<BookingWish> = {};
  /** Until something is booked, each try is for the same one. */
  let id = newId();
  const root = part('div', 'card');

  const show = () => {
    const service = card.services.find(({ name }) => name === chosen.service) ?? card.services[0];
    if (!service?.durationMinutes)
      return root.replaceChildren(part('p', 'empty', 'Nothing can be booked here yet.'));
    const form = part(
      'form',
      '',
      part('h2', '', card.name),
      servicesOf(service),
      part('div', 'when', ...timesOf(service)),
      nameField(),
      part('p', 'problem', ''),
      part('button', 'book', 'Book'),
      ...notesOf(card),
    );
    form.querySelector('.problem')!.setAttribute('role', 'alert');
    form.addEventListener('submit', (event) => {
      event.preventDefault();
      void send(form);
    });
    root.replaceChildren(form);
  };

  const servicesOf = (now: CardService): Node | null => {
    chosen.service = now.name;
    if (card.services.length < 2) return part('p', 'what', factsOf(now));
    return choices('What', 'service', 'services', now.name, card.services, {
      id: ({ name }) => name,
      words: (one) => [part('span', 'name', one.name), part('span', 'facts', factsOf(one, false))],
      choose(one) {
        chosen.service = one.name;
        root.querySelector('.when')!.replaceChildren(...timesOf(one));
      },
    });
  };

  const timesOf = ({ days }: CardService): Node[] => {
    const day = days.find(({ date }) => date === chosen.date) ?? days[0];
    if (!day) return [part('p', 'empty', 'There is no free time in the next two weeks.')];
    const times = part('div', 'times', hoursOf(day));
    const dates = choices('Day', 'date', 'days', day.date, days, {
      id: ({ date }) => date,
      words: ({ date }) => [
        part('span', 'facts', shown(date, 'weekday')),
        part('span', 'name', shown(date, 'day')),
      ],
      choose: (one) => times.replaceChildren(hoursOf(one)),
    });
    return [dates, times];
  };

  const hoursOf = ({ date, times }: CardService['days'][number]): Node => {
    chosen.date = date;
    if (!times.includes(chosen.time ?? '')) chosen.time = undefined;
    return choices('Time', 'time', 'hours', chosen.time, times, {
      id: (time) => time,
      words: (time) => [shownTime(time)],
      choose(time) {
        chosen.time = time;
        root.querySelector('.problem')!.textContent = '';
      },
    });
  };

  const nameField = (): Node => {
    const field = part('input', '') as HTMLInputElement;
    Object.assign(field, { name: 'name', autocomplete: 'name', maxLength: 60, value: chosen.name ?? '' });
    field.addEventListener('input', () => {
      chosen.name = field.value;
      root.querySelector('.problem')!.textContent = '';
    });
    return part('label', 'who', 'Your name', field);
  };

  const send = async (form: HTMLElement) => {
    const button = form.querySelector<HTMLButtonElement>('.book')!;
    const problem = form.querySelector('.problem')!;
    const { service, date, time, name } = chosen;
    const missing = !time ? 'Choose a time first.' : name?.trim() ? '' : 'Who is coming? Write your name.';
    problem.textContent = missing;
    if (missing) return form.querySelector<HTMLElement>(time ? '.who input' : '.hours input')?.focus();
    if (button.ariaDisabled) return;
    const wish = { service: service!, date: date!, time: time!, name: name!.trim(), id };
    button.ariaDisabled = 'true';
    try {
      await host.book(wish);
      id = newId();
      showBooked(wish);
    } catch (error) {
      const words = error instanceof Error && !(error instanceof TypeError) ? error.message : '';
      if (!words) {
        // It may be booked already, and would no longer be free. The next press asks for the same.
        button.ariaDisabled = null;
        problem.textContent = 'That didn’t go through. Try again.';
        return;
      }
      // Others may have been quicker: what is free is asked again.
      card = await host.read().catch(() => card);
      show();
      root.querySelector('.problem')!.textContent = `${words}. Choose another one.`;
      root.querySelector<HTMLElement>('.hours input')?.focus();
    }
  };

  const showBooked = ({ service, date, time, name }: BookingWish) => {
    const again = part('button', 'again', 'Make another booking');
    again.addEventListener('click', async () => {
      card = await host.read().catch(() => card);
      chosen.time = undefined;
      show();
    });
    const done = part(
      'div',
      'done',
      part('span', 'tick', '✓'),
      part('h2', '', `See you soon, ${name}`),
      part('p', '', `${card.name} · ${service}`),
      part('p', '', `${shown(date, 'long')}, ${shownTime(time)}`),
      ...zoneNote(card),
      part('p', 'note', 'If you can’t come, or want another time, please tell us.'),
      again,
    );
    done.tabIndex = -1;
    done.setAttribute('role', 'status');
    root.replaceChildren(done);
    done.focus({ preventScroll: true });
  };

  show();
  return root;
}

function newId(): string {
  return crypto.randomUUID?.() ?? `${Date.now()}-${Math.random()}`;
}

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
    Object.assign(input, { type: 'radio', name, value: id(one), checked: id(one) === now });
    input.addEventListener('change', () => choose(one));
    return part('label', '', input, part('span', 'option', ...words(one)));
  });
  return part('fieldset', look, part('legend', '', question), part('div', 'options', ...options));
}

function factsOf({ name, durationMinutes, priceCents }: CardService, withName = true): string {
  const price = priceCents === undefined ? '' : money(priceCents);
  return [withName && name, lengthOf(durationMinutes), price].filter(Boolean).join(' · ');
}

function notesOf(card: BookingCard): Node[] {
  const { depositCents } = card;
  const fee = depositCents ? [part('p', 'note', `A booking fee of ${money(depositCents)} is due.`)] : [];
  return [...fee, ...zoneNote(card)];
}

/** Nothing for visitors whose clocks show the same. */
function zoneNote({ timeZone }: BookingCard): Node[] {
  if (timeZone === Intl.DateTimeFormat().resolvedOptions().timeZone) return [];
  return [part('p', 'note', `Times are those of ${timeZone.replace(/.*\//, '').replaceAll('_', ' ')}.`)];
}

function lengthOf(minutes: number): string {
  if (minutes < 60) return `${minutes} min`;
  return minutes >= 1440 ? 'All day' : `${Math.round(minutes / 6) / 10} h`;
}

function money(cents: number): string {
  const digits = cents % 100 ? 2 : 0;
  const shown = { style: 'currency', currency: 'USD', minimumFractionDigits: digits } as const;
  return new Intl.NumberFormat('en', shown).format(cents / 100);
}

const DATE_FORMS = {
  weekday: { weekday: 'short' },
  day: { day: 'numeric', month: 'short' },
  long: { weekday: 'long', day: 'numeric', month: 'long' },
} as const;

function shown(date: string, form: keyof typeof DATE_FORMS): string {
  const format = new Intl.DateTimeFormat('en', { ...DATE_FORMS[form], timeZone: 'UTC' });
  return format.format(new Date(`${date}T00:00Z`));
}

/** With or without "AM", as the visitor is used to. */
function shownTime(time: string): string {
  const format = new Intl.DateTimeFormat(undefined, { hour: 'numeric', minute: '2-digit', timeZone: 'UTC' });
  return format.format(new Date(`2000-01-01T${time}Z`));
}
