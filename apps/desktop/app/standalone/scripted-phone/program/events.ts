// What the phone's program tells by itself. The page asks for the next event, again and again.

interface PhoneEvent {
  name: string;
  data: object;
}

const waiting: PhoneEvent[] = [];
let asker: ((event: PhoneEvent) => void) | null = null;

export function tell(name: string, data: object): void {
  const event = { name, data };
  if (asker) asker(event);
  else waiting.push(event);
  asker = null;
}

export function nextEvent(): Promise<PhoneEvent> {
  const first = waiting.shift();
  return first ? Promise.resolve(first) : new Promise((resolve) => void (asker = resolve));
}
