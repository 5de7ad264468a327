// The past in days, each of which is worked out when somebody first asks for it. A day has to follow from its date alone: "some
// days ago" would make another past of it at midnight.

export const DAY_MS = 86_400_000;

export interface Day {
  /** As ISO has it, in UTC. */
  date: string;
  /** When it begins. */
  from: number;
}

export interface EventDays<Event> {
  /** The whole day, with what is still to come of it. */
  on(day: Day): readonly Event[];
  /** Both ends count. */
  between(since: number, now: number): Event[];
}

/** `make` answers the events of a day in order of time. None reaches back further than `mostDays`. */
export function eventDays<Event extends { at: number }>(
  make: (day: Day) => Event[],
  mostDays = 180,
): EventDays<Event> {
  const made = new Map<string, readonly Event[]>();
  const on = (day: Day): readonly Event[] => {
    const events = made.get(day.date) ?? make(day);
    made.set(day.date, events);
    return events;
  };
  return {
    on,
    between(since, now) {
      const first = Math.max(since, now - mostDays * DAY_MS);
      return daysBetween(first, now).flatMap((day) => {
        const events = on(day);
        const isWhole = day.from >= first && day.from + DAY_MS <= now;
        return isWhole ? events : events.filter(({ at }) => at >= first && at <= now);
      });
    },
  };
}

export function daysBetween(since: number, now: number): Day[] {
  const days: Day[] = [];
  for (let from = Math.floor(since / DAY_MS) * DAY_MS; from <= now; from += DAY_MS) days.push(dayAt(from));
  return days;
}

export function dayAt(time: number): Day {
  const from = Math.floor(time / DAY_MS) * DAY_MS;
  return { date: new Date(from).toISOString().slice(0, 10), from };
}

export function inOrder<Event extends { at: number }>(events: Event[]): Event[] {
  return events.sort((a, b) => a.at - b.at);
}
