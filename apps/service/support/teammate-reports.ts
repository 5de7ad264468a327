// What people report of the teammate, for its makers.

import {
  REPORT_SIZES,
  REPORT_SURFACES,
  type ReportMetadata,
  type SupportRoutes,
} from '#shared/service/support.ts';
import { isAddress } from '../accounts/addresses.ts';
import { addressOf, type Person } from '../accounts/people.ts';
import { everybody, type RoutesFor } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { textIn } from '../serving/text-in.ts';
import type { KeptBugs } from './kept-bugs.ts';
import { readSentFile, type SentFile } from './sent-file.ts';

/**
 * Takes a report through one route that needs no signed-in person: settles a reply address, drops
 * forms that a program filled in, limits how often one address may write, then files the report
 * with its picture. Text and metadata are cut to fixed sizes, while an unreadable picture ends the
 * call before anything is filed. An accepted call answers with the reply address alone.
 */
export function reportRoutes(bugs: KeptBugs): RoutesFor<SupportRoutes> {
  return {
    'POST /teammate/reports': everybody(async ({ person, json }) => {
      const given = await json();
      const own = person && addressOf(person);
      // The account's own address wins; the one in the body is read only where there is none.
      const replyTo = own ?? textIn(given.email, 200);
      if (!replyTo || !isAddress(replyTo)) return refusal(400, 'Where should the answer go?', 'EmailNeeded');
      // Only a program fills in what people don't see. It learns nothing.
      if (given.website) return { replyTo };
      if (bugs.isTooOften(replyTo, Boolean(own))) return refusal(429, 'Try again in an hour', 'RateLimited');
      // Only a missing field means no picture. A sent null goes on to be read, like any other
      // value.
      const picture = given.screenshot === undefined ? null : pictureIn(given.screenshot);
      if (picture instanceof Response) return picture;
      const log = textIn(given.log, REPORT_SIZES.logChars);
      const metadata = metadataIn(given, person);
      const report = {
        product: 'tiravel' as const,
        surface: metadata.surface,
        description: textIn(given.text, REPORT_SIZES.textChars),
        replyTo,
        ...(own && { person: person.id }),
        ...(log && { consoleLog: log }),
        metadata,
      };
      await bugs.file(report, picture);
      return { replyTo };
    }),
  };
}

function metadataIn(given: Record<string, unknown>, person: Person | null): ReportMetadata {
  const surface = REPORT_SURFACES.find((one) => one === given.surface) ?? 'browser';
  const from = textIn(given.from, 60);
  const facts: ReportMetadata['facts'] = {};
  // Object() turns null or nothing into an empty object. The first ten entries are taken before
  // their names are checked, so a bad name uses up a place.
  for (const [name, fact] of Object.entries(Object(given.facts)).slice(0, 10)) {
    const list = Array.isArray(fact) ? fact.map((one) => String(one).slice(0, 80)).slice(0, 20) : null;
    const value = list ?? textIn(fact, 80);
    if (/^\w{1,30}$/.test(name) && value) facts[name] = value;
  }
  return { surface, emailVerified: Boolean(person && addressOf(person)), ...(from && { from }), facts };
}

function pictureIn(given: unknown): SentFile | Response {
  const picture = readSentFile(given, ['image'], REPORT_SIZES.screenshotBytes);
  if (!(picture instanceof Response)) return picture;
  // Both refusals are put in words for a picture.
  return picture.status === 413
    ? refusal(413, 'This picture is too large', 'ScreenshotTooLarge')
    : refusal(400, 'This is no picture', 'InvalidScreenshot');
}
