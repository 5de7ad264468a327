// A person's computer for tests and measures, without its windows: the real agent, in a folder of its own.
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { type Agent, createAgent } from '../../desktop/main/teammate-agent/agent.ts';
import { createFileAddresses } from '../../desktop/main/teammate-agent/file-addresses.ts';
import type { Secrets } from '../../desktop/platform/host.ts';

export interface TestAgent extends Agent {
  /** Writes a file below the computer's home folder, and answers its path. */
  write(path: string, text: string | Uint8Array): string;
  home: string;
  /** Everything that its windows were told, as the area and the event. */
  told: [area: string, event: unknown][];
  credential: string;
}

const SECRETS: Secrets = {
  available: async () => true,
  seal: async (text) => Buffer.from(text),
  open: async (sealed) => Buffer.from(sealed).toString(),
};

/** `id` is one of the service's sample people. The same `place` is the same computer again. */
export async function testAgent(
  { origin, folder }: { origin: string; folder: string },
  id: string,
  displayName: string,
  place = id,
  signInAt = origin,
): Promise<TestAgent> {
  const signedIn = await fetch(`${signInAt}/sign-in/${id}`, { redirect: 'manual' });
  const credential = /lx_sid=([^;]+)/.exec(signedIn.headers.getSetCookie().join())?.[1] ?? '';
  const home = join(folder, place);
  const told: TestAgent['told'] = [];
  const agent = await createAgent({
    folder: join(folder, `${place}-agent`),
    secrets: SECRETS,
    person: { userId: id, displayName },
    service: { origin, credential: () => credential, usageHeaders: () => ({}) },
    deviceName: `${displayName}'s computer`,
    platform: 'linux',
    desk: {
      home,
      downloads: join(home, 'Downloads'),
      pickFolder: async () => null,
      open: async () => {},
      showInFolder: async () => {},
    },
    log: { debug: () => {}, info: () => {}, warn: (message, fields) => console.warn(message, fields ?? '') },
    files: createFileAddresses(),
    tell: (area, event) => void told.push([area, event]),
  });
  return {
    ...agent,
    home,
    told,
    credential,
    write(path, text) {
      const full = join(home, path);
      mkdirSync(dirname(full), { recursive: true });
      writeFileSync(full, text);
      return full;
    },
  };
}
