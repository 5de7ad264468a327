// What staff do about ambassadors: they decide about applications, and about what ambassadors have done.
import type {
  ActivityRow,
  ActivityStatus,
  AmbassadorRow,
  AmbassadorStaffRoutes,
} from '#shared/service/partners/ambassadors.ts';
import type { People } from '../../accounts/people.ts';
import type { RoutesFor } from '../../serving/area.ts';
import { ofStaff } from '../../serving/of-staff.ts';
import { refusal } from '../../serving/refusal.ts';
import { wholeText } from '../../serving/whole-text.ts';
import { afterAction } from '../accepted.ts';
import { newestFirst, pageOf } from '../list-pages.ts';
import type { PartnerMail } from '../partner-mail.ts';
import { decided, sentAnew } from '../sent-application.ts';
import type { AmbassadorRecords } from './ambassador-records.ts';
import { applicationAnswer } from './ambassador-routes.ts';

/**
 * The words allowed in the address, and the status each leads to.
 */
const VERDICTS: Readonly<Record<string, ActivityStatus>> = { verify: 'VERIFIED', reject: 'REJECTED' };

export function ambassadorStaffRoutes(
  records: AmbassadorRecords,
  people: People,
  { nameOf, tell }: PartnerMail,
): RoutesFor<AmbassadorStaffRoutes> {
  const { applications, ambassadors, activities } = records;

  return {
    'GET /sys-admin/ambassadors/applications': ofStaff(({ query }) =>
      pageOf(newestFirst(applications.all), query, (application) => {
        // The list shows no plan and no links; those come with the single application.
        const { id, status, country, audienceSizeBand, createdAt, owner } = application;
        return { id, status, country, audienceSizeBand, createdAt, name: nameOf(owner) };
      }),
    ),

    'GET /sys-admin/ambassadors/applications/:application': ofStaff(({ param }) => {
      const application = applications.find(param('application'));
      // The answer leaves out the owner's id, so the name is looked up here from the kept
      // application.
      return application ? { ...applicationAnswer(application), name: nameOf(application.owner) } : nowhere();
    }),

    'POST /sys-admin/ambassadors/applications/:application/:action': ofStaff(async ({ param, json }) => {
      const given = await json();
      const reason = wholeText(given.reason, 2000);
      const application = applications.find(param('application'));
      if (!application) return nowhere();
      // What sentAnew gives goes first, and decided is asked only if that is null or undefined. A
      // refusal from either ends it before any record changes.
      const outcome = sentAnew(application, given.seen) ?? decided(application.status, param('action'), reason);
      if (outcome instanceof Response) return outcome;
      const { owner, country } = application;
      // Approval writes the ambassador and the mark first and the application last. If the service
      // ends in between, the application is still undecided and can be approved again. A changed
      // application couldn't be, as decided refuses one that has its answer.
      if (outcome.status === 'APPROVED') {
        // The service may have ended between this and the application.
        if (!ambassadors.find(owner))
          ambassadors.add({ id: owner, status: 'ACTIVE', since: new Date().toISOString(), country });
        // This runs even if the ambassador was there already, so a mark that an interrupted
        // approval didn't set is set now.
        records.markIn(people);
      }
      applications.change(application, outcome);
      tell(owner, 'There is an answer to your application as an ambassador.', '/ambassador');
    }),

    'GET /sys-admin/ambassadors/ambassadors': ofStaff(({ query }) =>
      pageOf(ambassadors.all, query, (ambassador): AmbassadorRow => {
        // Only verified activities count. Of the four in the samples two are verified, so that
        // ambassador shows 2.
        const isCounted = (one: { ambassadorId: string; status: string }) =>
          one.ambassadorId === ambassador.id && one.status === 'VERIFIED';
        const activityCount = activities.all.filter(isCounted).length;
        // The kept record goes into the row whole, so a field added to KeptAmbassador would show
        // up in this answer too.
        return { ...ambassador, name: nameOf(ambassador.id), activityCount };
      }),
    ),

    'POST /sys-admin/ambassadors/ambassadors/:ambassador/:action': ofStaff(({ param }) => {
      const ambassador = ambassadors.find(param('ambassador'));
      if (!ambassador) return nowhere();
      // ACTIVE is the status for good standing, to which reinstating leads back.
      const status = afterAction(ambassador.status, param('action'), 'ACTIVE');
      if (status instanceof Response) return status;
      ambassadors.change(ambassador, { status });
      // It must come after the change, since it reads the status from the records: suspending
      // takes the mark away, reinstating gives it back.
      records.markIn(people);
      tell(ambassador.id, 'There is news about your work as an ambassador.', '/ambassador');
    }),

    'GET /sys-admin/ambassadors/activities': ofStaff(({ query }) =>
      pageOf(activities.all.toReversed(), query, (activity): ActivityRow => {
        // The rows come latest first, from a copy turned round, so the kept list stays in the
        // order of adding.
        return { ...activity, ambassadorName: nameOf(activity.ambassadorId) };
      }),
    ),

    'POST /sys-admin/ambassadors/activities/:activity/:action': ofStaff(({ param }) => {
      const activity = activities.find(param('activity'));
      const action = param('action');
      // The lookup asks for own keys, because a plain one would also find inherited names such as
      // toString.
      if (!activity || !Object.hasOwn(VERDICTS, action)) return nowhere();
      // A verdict is final: once an activity is verified or rejected, the other verdict gets this
      // 409 as well.
      if (activity.status !== 'SUBMITTED') return refusal(409, 'Somebody has looked at this already.');
      activities.change(activity, { status: VERDICTS[action] });
      tell(activity.ambassadorId, 'We have looked at something that you have done.', '/ambassador');
    }),
  };
}

/**
 * Made anew for each answer, as the body of a Response can be read only once.
 */
function nowhere(): Response {
  return refusal(404, 'There is no such record');
}
