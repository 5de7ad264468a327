// Whoever has an account reports what doesn't work; the staff reads it and says how it stands.

import {
  BUG_STATUSES,
  type BugReport,
  type BugRoutes,
  REPORT_SIZES,
  type ReportSurface,
} from '#shared/service/support.ts';
import { addressOf } from '../accounts/people.ts';
import { staff } from '../admin/staff-route.ts';
import { type PersonsCall, type RoutesFor, signedIn } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { textIn } from '../serving/text-in.ts';
import type { KeptBugs, NewBug } from './kept-bugs.ts';
import { answerWithFile, readSentFile, type SentFile } from './sent-file.ts';

/**
 * Takes reports in from people who are signed in and lets the staff list, read and sort them by
 * status. Both ways of reporting go through `file`, which needs an address for the reply and keeps
 * to a limit for each address. Anything on the way may give a refusal as a Response instead of its
 * result, so the callers check for one and pass it on as it is.
 */
const SHORTEST = 5;
const MOST_ERRORS = 30;

export function bugRoutes(bugs: KeptBugs): RoutesFor<BugRoutes> {
  const file = async (
    { person, request }: PersonsCall,
    report: Omit<NewBug, 'product' | 'surface' | 'replyTo' | 'person'>,
    picture: SentFile | null = null,
  ): Promise<BugReport | Response> => {
    // The address is checked first because the limit is counted by it.
    const replyTo = addressOf(person);
    if (!replyTo) return refusal(403, 'Confirm your email address first: the answer goes there');
    if (bugs.isTooOften(replyTo, true)) return refusal(429, 'That were many reports. Try again in an hour');
    const surface = surfaceOf(request.headers.get('user-agent') ?? '');
    return bugs.file({ product: 'lumivex', surface, replyTo, person: person.id, ...report }, picture);
  };

  // Undefined when no report has this id; each route turns that into a 404.
  const named = (call: PersonsCall) => bugs.find(call.param('bug'));

  return {
    'POST /support/bugs': signedIn(async (call) => {
      const given = await call.json();
      const description = textIn(given.description, REPORT_SIZES.textChars);
      if (description.length < SHORTEST) return refusal(400, 'Say in a few words what is wrong');
      // Only a real true counts as consent, not the text 'true' or a 1.
      if (given.accessConsent !== true) return refusal(400, 'Support needs to look into your account for this');
      const picture = given.screenshotDataUrl ? readSentFile(given.screenshotDataUrl, ['image']) : null;
      // A picture that can't be taken stops the report before anything is kept.
      if (picture instanceof Response) return picture;
      const log = textIn(given.consoleLog, REPORT_SIZES.logChars);
      const report = {
        description,
        accessConsent: true,
        url: textIn(given.url, 2000),
        userAgent: textIn(given.userAgent, 500),
        ...(log && { consoleLog: log }),
      };
      const filed = await file(call, report, picture);
      return filed instanceof Response ? filed : { publicId: filed.publicId, status: filed.status };
    }),
    'POST /support/bugs/page-error': signedIn(async (call) => {
      const given = await call.json();
      // Anything but a list counts as no errors at all. Of 40 errors the first 30 are kept, each
      // cut to 2000 characters. Unlike above, the description may be empty here.
      const errors = Array.isArray(given.consoleErrors) ? given.consoleErrors : [];
      const filed = await file(call, {
        description: textIn(given.description, REPORT_SIZES.textChars),
        url: textIn(given.url, 2000),
        consoleErrors: errors.slice(0, MOST_ERRORS).map((error) => String(error).slice(0, 2000)),
        allowPageAccess: given.allowPageAccess === true,
        sharedWithSupport: given.sharedWithSupport === true,
      });
      return filed instanceof Response ? filed : { success: true };
    }),
    'GET /support/bugs': staff('either', ({ query }) => ({
      items: bugs.all.filter((report) =>
        (['status', 'product', 'surface'] as const).every(
          (field) => !query.get(field) || query.get(field) === report[field],
        ),
      ),
    })),
    'GET /support/bugs/:bug': staff('either', (call) => named(call) ?? nowhere()),
    'GET /support/bugs/:bug/screenshot': staff('either', async (call) => {
      // An unknown report and one without a picture get the same answer.
      const name = named(call)?.screenshot;
      if (!name) return nowhere();
      // The type follows from the ending: 'a.png' gives image/png.
      const type = `image/${name.slice(name.lastIndexOf('.') + 1)}`;
      return answerWithFile(bugs.pictures, { name, type });
    }),
    'PATCH /support/bugs/:bug': staff('either', async (call) => {
      const report = named(call);
      const given = (await call.json()).status;
      // Gives back the known status itself, or undefined for any other value, so nothing but a
      // listed one is stored.
      const status = BUG_STATUSES.find((one) => one === given);
      // An unknown report is answered with 404 even if the status is wrong, too.
      if (!report) return nowhere();
      if (!status) return refusal(400, 'There is no such status');
      bugs.setStatus(report, status);
      return { success: true };
    }),
  };
}

/**
 * Whatever names neither system counts as a browser, also an empty header.
 */
function surfaceOf(userAgent: string): ReportSurface {
  if (/iPhone|iPad/.test(userAgent)) return 'iphone';
  return /Android/.test(userAgent) ? 'android' : 'browser';
}

function nowhere(): Response {
  return refusal(404, 'There is no such report');
}
