// Joins the agent to the program's windows and to whoever is signed in. It is loaded with the first call; for a person who
// shares folders, soon after they have signed in, so that asks are answered while no screen is open.
import { createHash } from 'node:crypto';
import { mkdir } from 'node:fs/promises';
import { homedir, hostname } from 'node:os';
import { dirname, join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { createAgentLogger } from '#shared/teammate/agent-log.ts';
import { type AppWindow, type DesktopHost, NoWindow } from '../../platform/host.ts';
import type { CloudReadsOptions } from '../local-view/cloud-reads.ts';
import type { CameWith } from '../workspace/local-store.ts';
import type { Agent } from './agent.ts';
import type { AgentDesk, AgentPerson } from './agent-core.ts';
import { AgentError } from './agent-error.ts';
import { PARTS } from './areas.ts';
import { createFileAddresses } from './file-addresses.ts';
import { keptFile } from './kept-file.ts';
import { linuxLoginEntry } from './menubar/login-entry.ts';
import { lockedDrives, mountedDrives } from './own-files/mounted-drives.ts';
import { systemApps } from './own-files/system-apps.ts';
import { systemShare } from './own-files/system-share.ts';

export interface TeammateAgentOptions {
  /** Without one the agent works for this computer alone. */
  service: () => CloudReadsOptions | null;
  /** Those that are open. */
  windows: () => AppWindow[];
  /** What "local" is called. */
  localName: () => string;
  /** The person's own pages on this computer. */
  workspace?: AgentDesk['workspace'];
}

export interface InstalledAgent {
  /** Somebody else is signed in now, or nobody: whatever the agent does for the last one stops. */
  credentialChanged(): Promise<void>;
  /** Answers below `TEAMMATE_FILES`, or null. */
  answerFile(request: Request): Promise<Response | null>;
  /** What has come from others to this computer, also while no agent runs. */
  cameWith(): Promise<CameWith>;
}

const SOON_MS = 3000;
const AGAIN_MS = 60_000;

export function installTeammateAgent(host: DesktopHost, options: TeammateAgentOptions): InstalledAgent {
  const folder = join(host.app.userData, 'teammate');
  const files = createFileAddresses();
  let running: Promise<Agent> | null = null;
  /** The last agent's end: the next one may be for the same person, and keeps the same files. */
  let stopped: Promise<unknown> = Promise.resolve();
  let held: string | null = null;
  /** The service knows nobody by this credential any more. */
  let ended: string | null = null;

  function agent(): Promise<Agent> {
    if (!running) {
      const started = start();
      running = started;
      started.catch(() => {
        if (running === started) running = null;
      });
    }
    return running;
  }

  async function start(): Promise<Agent> {
    await stopped;
    const [{ createAgent, LOCAL_PERSON }, signedIn] = await Promise.all([
      import('./agent.ts'),
      whoIsSignedIn(),
    ]);
    const made = createAgent({
      folder,
      secrets: host.secrets,
      person: signedIn?.person ?? { userId: LOCAL_PERSON, displayName: options.localName() },
      service: signedIn?.service ?? null,
      deviceName:
        hostname()
          .replace(/\.local$/, '')
          .slice(0, 60) || 'Computer',
      platform: process.platform,
      desk: await deskOf(host, options),
      log: createAgentLogger(),
      files,
      tell(area, event) {
        for (const { contents } of options.windows())
          if (contents.isAlive()) contents.send('teammate:event', area, event);
      },
      onSignedOut() {
        ended = signedIn?.credential ?? null;
        stop();
      },
      onLeft: () => setLeft(true),
      onSetUpAgain: () => setLeft(false),
    });
    const { core } = await made;
    if (PARTS.folders) await rememberSharing(core.person, core);
    return made;
  }

  /** Signed out of the teammate alone, this computer is nobody's until its person sets it up again. */
  async function setLeft(left: boolean): Promise<void> {
    const known = await lastSignedIn();
    known.value.left = left;
    await known.keep();
    stop();
  }

  const lastSignedIn = () =>
    keptFile<{ hash: string; person: AgentPerson | null; left?: boolean }>(join(folder, 'signed-in.json'), {
      hash: '',
      person: null,
    });

  /** Null when nobody is. Fails when the service can't be asked and this computer doesn't know the person yet. */
  async function whoIsSignedIn(): Promise<{
    person: AgentPerson;
    service: CloudReadsOptions;
    credential: string;
  } | null> {
    const service = options.service();
    const credential = await service?.credential();
    if (!service || !credential || credential === ended) return null;
    // The agent keeps the credential that it began with: it never asks as somebody else.
    const own = { ...service, credential: () => credential };
    const hash = createHash('sha256').update(credential).digest('hex');
    const known = await lastSignedIn();
    const answer = await fetch(`${service.origin}/api/v1/teammate/account`, {
      headers: { ...service.usageHeaders(), Authorization: `Bearer ${credential}` },
      signal: AbortSignal.timeout(5000),
      redirect: 'error',
    }).catch(() => null);
    if (answer?.status === 401) return null;
    if (answer?.ok) {
      const { userId, displayName } = (await answer.json()) as AgentPerson;
      const left = known.value.left && known.value.person?.userId === userId;
      known.value = { hash, person: { userId, displayName }, ...(left && { left }) };
      await known.keep();
    }
    const { person, left } = known.value;
    if (known.value.hash !== hash || !person) throw new AgentError('OFFLINE', 503);
    if (left) return null;
    return { person, service: own, credential };
  }

  function stop(): void {
    const last = running;
    running = null;
    files.clear();
    stopped = Promise.all([stopped, last?.then((one) => one.end()).catch(() => {})]);
  }

  /** Whether somebody shares folders here is known before their agent is loaded. */
  async function rememberSharing({ userId }: AgentPerson, { folders }: Agent['core']): Promise<void> {
    const shares = await keptFile<Record<string, true>>(join(folder, 'sharing.json'), {});
    const note = () => {
      if (folders.list().length) shares.value[userId] = true;
      else delete shares.value[userId];
      void shares.keep().catch(() => {});
    };
    folders.onChange(note);
    note();
  }

  async function startIfSharing(credential: string | null, wait = SOON_MS): Promise<void> {
    await setTimeout(wait, undefined, { ref: false });
    if (credential !== held || running) return;
    try {
      const shares = await keptFile<Record<string, true>>(join(folder, 'sharing.json'), {});
      const signedIn = await whoIsSignedIn();
      if (signedIn && Object.hasOwn(shares.value, signedIn.person.userId)) await agent();
    } catch {
      // Without a network, a new person isn't known here yet.
      await startIfSharing(credential, AGAIN_MS);
    }
  }

  host.handle('teammate:call', async ({ contents, topFrame }, name, argument) => {
    const isOurs = topFrame && options.windows().some((window) => window.contents === contents);
    if (!isOurs || typeof name !== 'string') throw new AgentError('DENIED', 403);
    const asked = agent();
    const agentThen = await asked;
    if (asked !== running) throw new AgentError('SIGNED_OUT', 401);
    const answer = await agentThen.call(name, argument);
    // What comes late is the last person's.
    if (answer !== undefined && asked !== running) throw new AgentError('SIGNED_OUT', 401);
    return answer;
  });
  host.beforeQuit(async () => {
    await (await running?.catch(() => null))?.end();
  });

  return {
    async credentialChanged() {
      const credential = (await options.service()?.credential()) ?? null;
      // Each page that loads tells it again.
      if (credential === held) return;
      held = credential;
      stop();
      void startIfSharing(credential);
    },
    answerFile: (request) => files.answer(request),
    async cameWith() {
      const { cameTogether } = await import('./receiving/came-before.ts');
      return cameTogether(folder);
    },
  };
}

async function deskOf(
  host: DesktopHost,
  { windows, workspace }: Pick<TeammateAgentOptions, 'windows' | 'workspace'>,
): Promise<AgentDesk> {
  // The system would start it without its key, and nothing could be found here.
  const canStartAlone = process.platform === 'linux' && !(await host.secrets.isKeyGiven?.());
  return {
    workspace,
    home: homedir(),
    downloads: join(homedir(), 'Downloads'),
    drives: mountedDrives,
    lockedDrives,
    share: systemShare(),
    ...(process.platform === 'linux' && { apps: systemApps() }),
    ...(canStartAlone && { startsAtLogin: linuxLoginEntry() }),
    trash: (path) => host.moveToTrash(path),
    version: host.app.version,
    async picture() {
      const seen = windows().find(({ contents }) => contents.isFocused()) ?? windows()[0];
      if (!seen) throw new NoWindow();
      return seen.contents.picture();
    },
    async pickFolder(title = 'Share a folder') {
      const over = windows().find(({ contents }) => contents.isFocused()) ?? windows()[0];
      if (!over) return null;
      try {
        const [path] = await host.pickPaths(over, { title, choose: 'folder' });
        return path ?? null;
      } catch (error) {
        // A tab of the person's own browser: there the screen says that nobody can be asked.
        throw error instanceof NoWindow ? new AgentError('NO_WINDOW', 409) : error;
      }
    },
    open: (path) => host.openFile(path),
    async showInFolder(path) {
      await mkdir(dirname(path), { recursive: true });
      await host.showInFolder(path);
    },
  };
}
