// A person's computer for tests and measures, in a folder of its own.
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Agent } from '../../desktop/main/teammate-agent/agent.ts';
import { startComputer } from './computer.ts';

export interface TestAgent extends Agent {
  /** Writes a file below the computer's home folder, and answers its path. */
  write(path: string, text: string | Uint8Array): string;
  home: string;
  /** Everything that its windows were told, as the area and the event. */
  told: [area: string, event: unknown][];
  credential: string;
}

/** `id` is one of the service's sample people. The same `place` is the same computer again. */
export async function testAgent(
  { origin, folder }: { origin: string; folder: string },
  id: string,
  displayName: string,
  place = id,
  signInAt = origin,
): Promise<TestAgent> {
  const home = join(folder, place);
  const told: TestAgent['told'] = [];
  const agent = await startComputer({
    origin,
    signInAt,
    person: { userId: id, displayName },
    name: `${displayName}'s computer`,
    home,
    folder: join(folder, `${place}-agent`),
    log: { debug: () => {}, info: () => {}, warn: (message, fields) => console.warn(message, fields ?? '') },
    tell: (area, event) => void told.push([area, event]),
  });
  return {
    ...agent,
    home,
    told,
    write(path, text) {
      const full = join(home, path);
      mkdirSync(dirname(full), { recursive: true });
      writeFileSync(full, text);
      return full;
    },
  };
}
