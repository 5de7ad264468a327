// Runs the real program of a person's computer without its windows, for the samples and for tests.
import { join } from 'node:path';
import { type Agent, createAgent } from '../../desktop/main/teammate-agent/agent.ts';
import type { AgentLog } from '../../desktop/main/teammate-agent/agent-core.ts';
import { createFileAddresses } from '../../desktop/main/teammate-agent/file-addresses.ts';
import type { Secrets } from '../../desktop/platform/host.ts';

export interface ComputerOptions {
  /** The way to the service. */
  origin: string;
  /** Where its person signs in, when that is another address. */
  signInAt?: string;
  /** One of the service's sample people. */
  person: { userId: string; displayName: string };
  name: string;
  home: string;
  /** What the program keeps. The same folder is the same computer again. */
  folder: string;
  log: AgentLog;
  /** Hears what its windows would be told. */
  tell?(area: string, event: unknown): void;
}

/** Nothing here is worth hiding. */
const SECRETS: Secrets = {
  available: async () => true,
  seal: async (text) => Buffer.from(text),
  open: async (sealed) => Buffer.from(sealed).toString(),
};

export async function startComputer(options: ComputerOptions): Promise<Agent & { credential: string }> {
  const { origin, signInAt = origin, person, name, home, folder, log, tell = () => {} } = options;
  const signedIn = await fetch(`${signInAt}/sign-in/${person.userId}`, { redirect: 'manual' });
  const credential = /lx_sid=([^;]+)/.exec(signedIn.headers.getSetCookie().join())?.[1] ?? '';
  const agent = await createAgent({
    folder,
    secrets: SECRETS,
    person,
    service: { origin, credential: () => credential, usageHeaders: () => ({}) },
    deviceName: name,
    platform: 'linux',
    desk: {
      home,
      downloads: join(home, 'Downloads'),
      pickFolder: async () => null,
      open: async () => {},
      showInFolder: async () => {},
    },
    log,
    files: createFileAddresses(),
    tell,
  });
  return { ...agent, credential };
}
