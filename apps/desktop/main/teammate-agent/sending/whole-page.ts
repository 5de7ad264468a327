// A page of the person's workspace shows its pictures also where nothing else of that workspace is: they are written into the copy
// that goes. The page itself stays as it is.
import { isUtf8 } from 'node:buffer';
import { createHash } from 'node:crypto';
import { lstat, mkdir, readFile } from 'node:fs/promises';
import { basename, dirname, join, relative, sep } from 'node:path';
import { pageReferences, rewriteOutside } from '#shared/crypto/share/page-references.ts';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { atomicWrite } from '../../files/atomic-write.ts';
import { mediaTypeOf } from '../../local-api/media-types.ts';
import type { AgentCore } from '../agent-core.ts';
import { isWithin } from '../own-files/take-along.ts';
import { isLogo, LOGO_BYTES } from '../search/reading/logos.ts';

export interface WholePage {
  sizeBytes: number;
  /** Of the page itself. */
  sha256: string;
  /** The names of what it shows and there was no room for. */
  leftOut: string[];
}

/** Longer pages can't be opened in the workspace of whoever gets them. */
const MOST_CHARS = 8_000_000;
/** There is no room for a picture then. */
const MOST_BYTES = 3 * MOST_CHARS;
/** What a file's bytes take in an address, and what stands before them. */
const BASE64_SHARE = 4 / 3;
const ADDRESS_CHARS = 80;
const SHOWN = /^(?:image|audio|video|font)\//;

/** Null where the page goes as it lies there. `sha256` is that of the page as it was chosen, or empty. */
export async function writeWholePage(
  { desk: { workspace } }: Pick<AgentCore, 'desk'>,
  { path, sha256 }: { path: string; sha256: string },
  { place, isSeen }: { place: string; isSeen: boolean },
): Promise<WholePage | null> {
  if (!workspace || !isHtmlName(path) || !isWithin(path, workspace.folder)) return null;
  const bytes = await readFile(path).catch(() => null);
  // Whoever sends the page itself tells what is wrong with it.
  if (!bytes || bytes.length > MOST_BYTES) return null;
  const digest = createHash('sha256').update(bytes).digest('hex');
  // Whoever seals it refuses one that has changed.
  if (sha256 && sha256 !== digest) return null;
  const encoding = isUtf8(bytes) ? 'utf8' : 'latin1';
  const html = bytes.toString(encoding);
  const rel = relative(workspace.folder, path).split(sep).join('/');
  const mayTake = workspace.takingAlong();
  const sizes = new Map<string, number>();
  const leftOut = new Set<string>();
  const named = pageReferences(html, rel).filter((one) => SHOWN.test(mediaTypeOf(one.rel)));
  for (const { rel: file } of named) {
    const source = join(workspace.folder, file);
    if (sizes.has(file)) continue;
    const facts = await lstat(source).catch(() => null);
    if (!facts?.isFile() || !(await mayTake(path, source))) continue;
    // A mark or an icon may go before somebody has looked at it, and no other picture.
    if (!isSeen && !(await isLogoAt(source, facts.size))) leftOut.add(basename(file));
    else sizes.set(file, facts.size);
  }
  const addresses = new Map<string, string>();
  let room = MOST_CHARS - html.length;
  for (const [file, bytes] of [...sizes].sort(([, one], [, other]) => one - other)) {
    const times = named.filter((one) => one.rel === file).length;
    // A film that is too long isn't even read.
    const isTooLong = (BASE64_SHARE * bytes + ADDRESS_CHARS) * times > room;
    const data = isTooLong ? null : await readFile(join(workspace.folder, file), 'base64').catch(() => null);
    if (data === null) {
      leftOut.add(basename(file));
      continue;
    }
    const address = `data:${mediaTypeOf(file)};base64,${data}`;
    room -= address.length * times;
    addresses.set(file, address);
  }
  if (!addresses.size && !leftOut.size) return null;
  const whole = rewriteOutside(html, rel, '\0', (one) => addresses.get(one.rel) ?? null);
  const written = Buffer.from(whole, encoding);
  await mkdir(dirname(place), { recursive: true });
  await atomicWrite(place, written, { mode: 0o600 });
  return { sizeBytes: written.length, sha256: digest, leftOut: [...leftOut] };
}

async function isLogoAt(path: string, size: number): Promise<boolean> {
  const bytes = size <= LOGO_BYTES && (await readFile(path).catch(() => null));
  return bytes !== false && bytes !== null && isLogo(bytes);
}
