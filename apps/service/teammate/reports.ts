// What people report of the teammate, for its makers.
import { randomBytes } from 'node:crypto';
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import {
  type BugReport,
  REPORT_SIZES,
  REPORT_SURFACES,
  type ReportMetadata,
  type SupportRoutes,
} from '#shared/service/support.ts';
import { atomicWrite } from '../../desktop/main/files/atomic-write.ts';
import { isAddress } from '../accounts/addresses.ts';
import { addressOf, type Person } from '../accounts/people.ts';
import { everybody, type RoutesFor } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import type { TeammateWorld } from './teammate-area.ts';

const EACH_HOUR = 10;
const HOUR_MS = 3600_000;
/**
 * The anchors make the whole text count, and the captured type, png or jpeg, later becomes the
 * file's extension.
 */
const PICTURE = /^data:image\/(png|jpeg);base64,([A-Za-z\d+/]+=*)$/;

export function reportRoutes({ store, options }: TeammateWorld): RoutesFor<SupportRoutes> {
  const reports = store.list<BugReport[]>('bug-reports', []);
  const isTooOften = (replyTo: string): boolean => {
    // ISO times in UTC sort as text in the order of time, so comparing strings is enough. The
    // window slides: the eleventh report within sixty minutes is refused.
    const since = new Date(Date.now() - HOUR_MS).toISOString();
    return reports.value.filter((one) => one.replyTo === replyTo && one.createdAt > since).length >= EACH_HOUR;
  };

  return {
    'POST /teammate/reports': everybody(async ({ person, json }) => {
      const given = await json();
      const own = person && addressOf(person);
      // An address on the account wins over the one in the form, which is read only when there is
      // none.
      const replyTo = own ?? textIn(given.email, 200);
      if (!replyTo || !isAddress(replyTo)) return refusal(400, 'Where should the answer go?', 'EmailNeeded');
      // Only a program fills in what people don't see. It learns nothing.
      if (given.website) return { replyTo };
      if (isTooOften(replyTo)) return refusal(429, 'Try again in an hour', 'RateLimited');
      // Only a field left out means no picture; null becomes the text 'null' and is refused.
      const picture = given.screenshot === undefined ? null : pictureIn(given.screenshot);
      if (picture instanceof Response) return picture;
      const publicId = `BUG-${randomBytes(4).toString('hex').toUpperCase()}`;
      const log = textIn(given.log, REPORT_SIZES.logChars);
      const metadata = metadataIn(given, person);
      // Spreading null adds nothing, so consoleLog and screenshot are absent, not null, when there
      // is nothing for them.
      const report: BugReport = {
        publicId,
        status: 'open',
        product: 'tiravel',
        surface: metadata.surface,
        description: textIn(given.text, REPORT_SIZES.textChars) ?? '',
        replyTo,
        createdAt: new Date().toISOString(),
        ...(log && { consoleLog: log }),
        ...(picture && { screenshot: `${publicId}.${picture.type}` }),
        metadata,
      };
      // The picture is written before the report is kept: if writing fails, no report names a file
      // that isn't there.
      if (picture) {
        const folder = join(options.folder, 'teammate', 'report-pictures');
        await mkdir(folder, { recursive: true });
        await atomicWrite(join(folder, report.screenshot!), picture.bytes);
      }
      reports.value.push(report);
      reports.keep();
      return { replyTo };
    }),
  };
}

function metadataIn(given: Record<string, unknown>, person: Person | null): ReportMetadata {
  const surface = REPORT_SURFACES.find((one) => one === given.surface) ?? 'browser';
  const from = textIn(given.from, 60);
  const facts: ReportMetadata['facts'] = {};
  // Object() turns a missing value into an empty object. The cut to ten comes before the checks,
  // so unusable entries use up places.
  for (const [name, fact] of Object.entries(Object(given.facts)).slice(0, 10)) {
    const list = Array.isArray(fact) ? fact.map((one) => String(one).slice(0, 80)).slice(0, 20) : null;
    // A list is cut to twenty texts of eighty characters and stays even when empty, since an empty
    // array is truthy; a number or boolean outside a list is dropped.
    const value = list ?? textIn(fact, 80);
    if (/^\w{1,30}$/.test(name) && value) facts[name] = value;
  }
  return { surface, emailVerified: Boolean(person && addressOf(person)), ...(from && { from }), facts };
}

function pictureIn(given: unknown): { type: string; bytes: Buffer } | Response {
  const [, type, base64] = PICTURE.exec(String(given)) ?? [];
  if (!type || !base64) return refusal(400, 'This is no picture', 'InvalidScreenshot');
  const bytes = Buffer.from(base64, 'base64');
  return bytes.length > REPORT_SIZES.screenshotBytes
    ? refusal(413, 'This picture is too large', 'ScreenshotTooLarge')
    : { type, bytes };
}

/**
 * Text is trimmed first, then cut: with most at 5, '  hello world' gives 'hello'. Blank text, or
 * anything but a string, gives null.
 */
function textIn(given: unknown, most: number): string | null {
  return (typeof given === 'string' && given.trim().slice(0, most)) || null;
}
