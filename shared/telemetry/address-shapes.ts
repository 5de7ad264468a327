// Addresses as telemetry may know them: which part of the program or which site they lead to, never which page, whose,
// or with what key.

import { localFamilyOf } from '../shell/local-hosts.ts';
import { isUuid } from '../text/uuid.ts';

export const STORED_PATH_MAX = 200;
export const REFERRER_MAX = 200;

/** Below these, the names of people and of their things stand in the path. */
export const NAMED_ROOTS: ReadonlySet<string> = new Set(
  (
    'a access affiliate ambassador api app contractor feed internal invitations invite invites join join-link l p ' +
    'pub s share share-invites showcase support sys-admin sysadmin teammate'
  ).split(' '),
);

/** The service's own app. People's published sites have other hosts, and count as foreign. */
export const OWN_HOST_RE = /^(?:(?:app|www)\.)?lumivex\.[a-z]{2,}$/;

/** The only segment of a foreign address that stays: one that is a count already. */
export const SHAPED_DEPTH_RE = /^:\d+$/;

/** A path or an address of the app, as a path of at most `STORED_PATH_MAX` characters. */
export function shapeStoredPath(address: unknown): string {
  if (typeof address !== 'string') return '/';
  const local = stripControl(address).replace(WITH_AUTHORITY, '');
  const path = `/${withoutQuery(redactUrlSecrets(local)).replace(/^\/+/, '')}`;
  const segments = segmentsOf(path);
  if (segments.length === 0) return '/';
  const root = segments[0]!.toLowerCase();
  if (NAMED_ROOTS.has(root)) return `/${[root, ...depth(segments.slice(1))].join('/')}`;
  const masked = segments.indexOf(MASK);
  if (masked >= 0 && masked < segments.length - 1) {
    return `/${[...segments.slice(0, masked + 1), ...depth(segments.slice(masked + 1))].join('/')}`;
  }
  return path.slice(0, STORED_PATH_MAX);
}

/** Where a visitor came from: scheme and host, a bare host, or null. */
export function shapeReferrer(referrer: unknown): string | null {
  if (typeof referrer !== 'string') return null;
  const text = stripControl(referrer);
  const [, scheme, authority] = WITH_AUTHORITY.exec(text) ?? [];
  if (scheme === undefined) {
    const host = hostOf(text.split(/[/?#]/, 1)[0]!);
    return BARE_HOST.test(host) ? host.slice(0, REFERRER_MAX) : null;
  }
  const host = hostOf(authority!);
  return host === '' ? null : (scheme.toLowerCase() + host).slice(0, REFERRER_MAX);
}

/** Of another site's address, the host and how deep the path goes. */
export function shapeAbsoluteUrl(address: string): string {
  const match = WITH_AUTHORITY.exec(address);
  if (!match) return shapeStoredPath(address);
  const host = hostOf(match[2]!);
  const origin = match[1]!.toLowerCase() + host;
  if (isOwnHost(host.replace(/:\d*$/, ''))) return origin + shapeStoredPath(address);
  const path = withoutQuery(address.slice(match[0].length));
  const segments = segmentsOf(path);
  if (segments.length === 0) return path === '' ? origin : `${origin}/`;
  return `${origin}/${depth(segments).join('')}`;
}

/** A link's address as it is written in a page. */
export function shapeAddress(address: string): string {
  const scheme = /^(?:data|mailto|tel|sms)(?=:)/i.exec(address);
  if (scheme) return `${scheme[0]}:${MASK}`;
  if (address.startsWith('#')) return `#${MASK}`;
  if (WITH_AUTHORITY.test(address)) return shapeAbsoluteUrl(address);
  if (address.startsWith('//')) return shapeAbsoluteUrl(`https:${address}`).slice('https:'.length);
  if (address.startsWith('/')) return shapeStoredPath(address);
  if (HOST_AND_PATH.test(address)) return shapeAbsoluteUrl(`https://${address}`).slice('https://'.length);
  return redactUrlSecrets(address).split('?', 1)[0]!;
}

/** Puts "***" in place of what opens something: keys and passwords in an address, and segments made by chance. */
export function redactUrlSecrets(address: string): string {
  const authority = /^(?:[a-z][a-z\d+.-]*:)?\/\/[^/?#]*/i.exec(address)?.[0] ?? '';
  const rest = address
    .slice(authority.length)
    .replace(SECRET_PARAMETER, `$1${MASK}`)
    .replace(/^[^?#]*/, (path) => path.replace(/[^/]+/g, (segment) => (isSecret(segment) ? MASK : segment)));
  return authority.replace(/\/\/.*@/, `//${MASK}@`) + rest;
}

export function stripControl(text: string): string {
  return text.replace(/\p{Cc}/gu, '');
}

const MASK = '***';

/** The scheme with its separator, then the authority. */
const WITH_AUTHORITY = /^([a-z][a-z\d+.-]*:\/\/)([^/?#]*)/i;
const HOST = String.raw`(?:[a-z\d](?:[a-z\d-]*[a-z\d])?\.)+[a-z]{2,}(?::\d+)?`;
const BARE_HOST = new RegExp(`^${HOST}$`);
const HOST_AND_PATH = new RegExp(`^${HOST}/`, 'i');

const SECRET_PARAMETER =
  /([?&#;](?:[\w.-]*[_.-])?(?:token|key|secret|password|passwd|pwd|code|auth|sig|signature|session|sid|jwt|ticket|otp|email)=)[^&#;]*/gi;

/** Long runs that no word has, keys of mixed letters and digits, and e-mail addresses. */
function isSecret(segment: string): boolean {
  if (/@|%40/i.test(segment)) return true;
  if (!/^[\w.~=-]{16,}$/.test(segment)) return false;
  if (/[a-z\d]{24}/i.test(segment)) return true;
  return (
    /\d/.test(segment) &&
    (/[a-z\d_]{16}/i.test(segment) || /[a-z].*[A-Z]|[A-Z].*[a-z]/.test(segment) || isUuid(segment))
  );
}

function isOwnHost(host: string): boolean {
  return OWN_HOST_RE.test(host) || localFamilyOf(host) !== null;
}

/** Without the user's name and password. */
function hostOf(authority: string): string {
  return authority.slice(authority.lastIndexOf('@') + 1).toLowerCase();
}

function withoutQuery(address: string): string {
  return address.split(/[?#]/, 1)[0]!;
}

function segmentsOf(path: string): string[] {
  return path.split('/').filter(Boolean);
}

/** How many segments there are, as one segment. What is such a count already stays. */
function depth(segments: string[]): string[] {
  if (segments.length === 0) return [];
  return segments.length === 1 && SHAPED_DEPTH_RE.test(segments[0]!) ? segments : [`:${segments.length}`];
}
