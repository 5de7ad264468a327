// One program for each user-data folder, on one fixed port: browsers keep a person's settings by host and port.
//
// The running program writes its port and a hand-over key into "running.json", which only its owner can read. A
// second start finds it there, hands its address to the first over HTTP and ends. After a crash the file is still there, and another
// user of the computer may have the port: whoever answers there first proves that they know the key.
import { createHmac, randomBytes } from 'node:crypto';
import { rmSync } from 'node:fs';
import { createServer, type IncomingHttpHeaders, request, type Server } from 'node:http';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { isPort, keepHostSettings, readHostSettings, readJson, writeOwnerFile } from './user-data.ts';

export const STANDARD_PORT = 47_831;
const PORTS_TRIED = 50;
/** More than all cookies that a browser keeps for a host, whoever has set them. */
const LONGEST_HEADERS = 1024 * 1024;
const RUNNING_FILE = 'running.json';
export const HAND_OVER_PATH = '/__lx/open';
const WORD_HEADER = 'x-lx-word';
const PROOF_HEADER = 'x-lx-proof';
const ANSWER_TAKES_MS = 3000;

export interface OnlyProgram {
  /** One for each address of this computer (IPv4 and IPv6), so that nobody else answers on the other. */
  servers: Server[];
  port: number;
  /** Proves that a request comes from another start by the same person. */
  handOverKey: string;
  /** Forgets that the program runs. */
  leave(): void;
}

/** What the program that runs already said to the address it was given: where a browser can open it, if it can't. */
export interface HandedOver {
  ready: string | null;
  /** The folder that the running program works on. */
  workspace: string | null;
  /** False when nobody there could do anything with the address. */
  isHeard: boolean;
}

/** Becomes the one program that runs, or hands `opened` to the one that does. */
export async function becomeOnlyProgram(
  userData: string,
  opened: string,
  wantedPort?: number,
): Promise<OnlyProgram | HandedOver> {
  const settings = readHostSettings(userData);
  const wanted = wantedPort ?? settings.port ?? STANDARD_PORT;
  const handed = await handOver(userData, opened);
  if (handed) return handed;

  for (let port = wanted; port < wanted + PORTS_TRIED && isPort(port); port++) {
    const servers = await listenOn(port);
    if (!servers) {
      // Two starts at once: the other one has the port, and is about to write its file.
      if (port === wanted) {
        const late = await handOverSoon(userData, opened);
        if (late) return late;
      }
      continue;
    }
    const handOverKey = randomBytes(24).toString('base64url');
    writeOwnerFile(join(userData, RUNNING_FILE), JSON.stringify({ port, key: handOverKey }));
    if (settings.port !== port) keepHostSettings(userData, { ...settings, port });
    return {
      servers,
      port,
      handOverKey,
      leave: () => rmSync(join(userData, RUNNING_FILE), { force: true }),
    };
  }
  throw new Error(`No port is free from ${wanted} on. Name another one in LX_DESKTOP_PORT.`);
}

async function handOverSoon(userData: string, opened: string): Promise<HandedOver | null> {
  for (let tries = 0; tries < 5; tries++) {
    await wait(100);
    const handed = await handOver(userData, opened);
    if (handed) return handed;
  }
  return null;
}

/** What the program that runs says to a start that asks `HAND_OVER_PATH` with GET. */
export function proofHeaders(handOverKey: string, asked: IncomingHttpHeaders): Record<string, string> {
  return { [PROOF_HEADER]: proofOf(handOverKey, String(asked[WORD_HEADER])) };
}

function proofOf(key: string, word: string): string {
  return createHmac('sha256', key).update(word).digest('base64url');
}

function knowsKey(port: number, key: string): Promise<boolean> {
  const word = randomBytes(24).toString('base64url');
  const headers = { [WORD_HEADER]: word };
  const signal = AbortSignal.timeout(ANSWER_TAKES_MS);
  return new Promise((resolve) => {
    const asked = request({ host: '127.0.0.1', port, path: HAND_OVER_PATH, headers, signal }, (answer) => {
      resolve(answer.headers[PROOF_HEADER] === proofOf(key, word));
      answer.destroy();
    });
    asked.on('error', () => resolve(false));
    asked.end();
  });
}

async function handOver(userData: string, opened: string): Promise<HandedOver | null> {
  const running = readJson(join(userData, RUNNING_FILE));
  const port = Number(running?.port);
  if (!isPort(port) || typeof running?.key !== 'string') return null;
  if (!(await knowsKey(port, running.key))) return null;
  const headers = { authorization: `Bearer ${running.key}` };
  return new Promise((resolve) => {
    const asked = request(
      { host: '127.0.0.1', port, method: 'POST', path: HAND_OVER_PATH, headers, timeout: ANSWER_TAKES_MS },
      async (answer) => {
        const text = (await answer.toArray().catch(() => [])).join('');
        if (answer.statusCode !== 200) return resolve(null);
        const { ready, workspace, isHeard } = JSON.parse(text);
        resolve({
          ready: typeof ready === 'string' ? ready : null,
          workspace: typeof workspace === 'string' ? workspace : null,
          isHeard: isHeard !== false,
        });
      },
    );
    asked.on('error', () => resolve(null));
    asked.on('timeout', () => asked.destroy());
    asked.end(opened);
  });
}

/** Null when another program has the port, on either address of this computer. */
async function listenOn(port: number): Promise<Server[] | null> {
  const servers: Server[] = [];
  for (const host of ['127.0.0.1', '::1']) {
    const server = createServer({ maxHeaderSize: LONGEST_HEADERS });
    const outcome = await listen(server, port, host);
    if (outcome === 'listens') servers.push(server);
    if (outcome !== 'taken') continue;
    for (const one of servers) one.close();
    return null;
  }
  return servers.length > 0 ? servers : null;
}

function listen(server: Server, port: number, host: string): Promise<'listens' | 'taken' | 'no such address'> {
  return new Promise((resolve) => {
    server.once('error', (error: NodeJS.ErrnoException) =>
      resolve(error.code === 'EADDRINUSE' || error.code === 'EACCES' ? 'taken' : 'no such address'),
    );
    server.listen(port, host, () => resolve('listens'));
  });
}
