// Fetches a file from the web for a page. Pages name the address, so it never leads into the person's network.
import { type LookupAddress, lookup } from 'node:dns';
import { get as getPlain, type IncomingMessage } from 'node:http';
import { get as getSecure } from 'node:https';
import { BlockList, isIP, type LookupFunction } from 'node:net';

export type IsOpenAddress = (address: string) => boolean;

export interface WebFile {
  bytes: Buffer;
  /** Without its parameters, in lower case. */
  type: string;
  url: URL;
}

export interface WebFileLimits {
  maxBytes: number;
  maxMs: number;
  /** Whether a file of this type is wanted; all are when left out. */
  isWanted?: (type: string) => boolean;
}

const MAX_MOVES = 4;

const INNER = new BlockList();
for (const [network, bits] of [
  ['0.0.0.0', 8],
  ['10.0.0.0', 8],
  ['100.64.0.0', 10],
  ['127.0.0.0', 8],
  ['169.254.0.0', 16],
  ['172.16.0.0', 12],
  ['192.0.0.0', 24],
  ['192.168.0.0', 16],
  ['198.18.0.0', 15],
  ['224.0.0.0', 3],
] as const)
  INNER.addSubnet(network, bits, 'ipv4');
/** What is reachable on the web by IPv6 lies in 2000::/3; the rest leads inside, or to an IPv4 address in disguise. */
const OUTER = new BlockList();
OUTER.addSubnet('2000::', 3, 'ipv6');
INNER.addSubnet('2002::', 16, 'ipv6');
INNER.addSubnet('2001::', 32, 'ipv6');

export const isOnTheWeb: IsOpenAddress = (address) =>
  isIP(address) === 4
    ? !INNER.check(address, 'ipv4')
    : OUTER.check(address, 'ipv6') && !INNER.check(address, 'ipv6');

/** Fails when there is no such file, or none that is wanted. Nothing of the person's goes along. */
export async function fetchFromWeb(
  address: string,
  { maxBytes, maxMs, isWanted = () => true }: WebFileLimits,
  isOpen = isOnTheWeb,
): Promise<WebFile> {
  if (!URL.canParse(address)) throw refused();
  const signal = AbortSignal.timeout(maxMs);
  let url = new URL(address);
  for (let move = 0; move <= MAX_MOVES; move++) {
    const answer = await ask(url, isOpen, signal);
    const { statusCode = 0, headers } = answer;
    if (statusCode >= 300 && statusCode < 400 && headers.location && URL.canParse(headers.location, url.href)) {
      answer.destroy();
      url = new URL(headers.location, url);
      continue;
    }
    const type = (headers['content-type'] ?? '').split(';')[0]!.trim().toLowerCase();
    if (statusCode !== 200 || !isWanted(type)) {
      answer.destroy();
      throw refused();
    }
    return { bytes: await bytesOf(answer, maxBytes), type, url };
  }
  throw refused();
}

function ask(url: URL, isOpen: IsOpenAddress, signal: AbortSignal): Promise<IncomingMessage> {
  const host = url.hostname.replace(/^\[|\]$/g, '');
  // An address in figures is never looked up.
  if (!/^https?:$/.test(url.protocol) || (isIP(host) && !isOpen(host))) throw refused();
  const get = url.protocol === 'https:' ? getSecure : getPlain;
  return new Promise((resolve, reject) => {
    get(url, { lookup: lookupIn(isOpen), signal, headers: { accept: '*/*' } }, resolve).on('error', () =>
      reject(refused()),
    );
  });
}

/** The very addresses that were checked are those that are connected to. */
function lookupIn(isOpen: IsOpenAddress): LookupFunction {
  return (host, options, done) =>
    lookup(host, { ...options, all: true }, (error, found: LookupAddress[]) => {
      const [first, ...more] = (found ?? []).filter(({ address }) => isOpen(address));
      if (!first) done(error ?? refused(), '', 0);
      else if (options.all) done(null, [first, ...more]);
      else done(null, first.address, first.family);
    });
}

async function bytesOf(answer: IncomingMessage, maxBytes: number): Promise<Buffer> {
  const parts: Buffer[] = [];
  let size = 0;
  for await (const part of answer) {
    size += part.length;
    if (size > maxBytes) throw refused();
    parts.push(part);
  }
  return Buffer.concat(parts);
}

function refused(): Error {
  return new Error('Nothing could be fetched from there');
}
