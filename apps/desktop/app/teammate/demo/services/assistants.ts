// Other programs with an AI of their own that may search the person's files, in the demo.
import { pause } from '../../../core/pause.ts';
import type { AssistantsHost, AssistantsState } from '../../hosts/teammate-host.ts';

/** Starts "on", with one connected; "stuck", on but never ready; or off. */
export function mockAssistants(start: string | null): AssistantsHost {
  const isStuck = start === 'stuck';
  const isOn = start === 'on';
  let count = 0;
  let now: AssistantsState = {
    available: true,
    on: isOn || isStuck,
    ready: isOn,
    assistants: isOn ? [{ id: 'as-desktop', name: 'Desk Assistant' }] : [],
  };
  const copy = (): AssistantsState => ({ ...now, assistants: now.assistants.map((one) => ({ ...one })) });
  return {
    state: async () => copy(),
    async set(on) {
      await pause(150);
      now = { ...now, on, ready: on && !isStuck };
      return copy();
    },
    async connect() {
      await pause(200);
      if (now.ready) {
        const one = { id: `as-${++count}`, name: 'Code Assistant' };
        now = { ...now, assistants: [...now.assistants, one] };
      }
      return copy();
    },
    async disconnect(id) {
      await pause(120);
      now = { ...now, assistants: now.assistants.filter((one) => one.id !== id) };
      return copy();
    },
  };
}
