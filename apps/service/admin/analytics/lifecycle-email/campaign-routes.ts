// Steering the campaign, and seeing its mail before others get it.
import { WINBACK } from '#shared/service/admin/analytics/lifecycle-email.ts';
import type { InsightFigureRoutes } from '#shared/service/admin/analytics/routes.ts';
import type { PersonsCall, RoutesFor, World } from '../../../serving/area.ts';
import { refusal } from '../../../serving/refusal.ts';
import { staff } from '../../staff-route.ts';
import { refusedPace, winbackOf } from './winback.ts';

type CampaignRoutes = Pick<
  InsightFigureRoutes,
  Extract<keyof InsightFigureRoutes, `${string}/campaigns/${string}`>
>;

const MAIL = `Meet the new Vyr Mode
Vyr now writes with you: it knows the page that you are in, proposes the next line, and changes what you point at.
Your pages are where you left them.`;

export function campaignRoutes(world: World): RoutesFor<CampaignRoutes> {
  // Wraps each answer in the staff route for admins and compares the campaign in the path first,
  // so that an unknown one gets a 404 before any answer runs.
  const ofCampaign = <Answer>(answer: (call: PersonsCall) => Answer) =>
    staff('admin', (call): Answer | Response =>
      call.param('campaign') === WINBACK ? answer(call) : refusal(404, 'There is no such campaign.'),
    );
  return {
    'GET /sys-admin/lifecycle-email/campaigns/:campaign/sending': ofCampaign(() => winbackOf(world).state()),
    'PUT /sys-admin/lifecycle-email/campaigns/:campaign/sending': ofCampaign(async ({ json }) => {
      const { sending, perDay } = await json();
      // A pace that is left out stays as it was, but null is refused, as it is no whole number.
      const wrong = perDay === undefined ? null : refusedPace(perDay);
      if (wrong) return refusal(400, wrong);
      if (sending !== undefined && typeof sending !== 'boolean')
        return refusal(400, 'A campaign is sending or it isn’t.');
      // Comes after both checks, so a refused request changes nothing, not even the half of it
      // that was right. By now perDay is a whole number within the limits or undefined, which is
      // why the cast holds.
      winbackOf(world).change({ sending, perDay: perDay as number | undefined });
      return winbackOf(world).state();
    }),
    'POST /sys-admin/lifecycle-email/campaigns/:campaign/test': ofCampaign(({ person }) => {
      // A missing address is an ordinary answer with a reason, not a refusal.
      if (!person.email) return { sent: false, reason: 'your account has no email address' };
      // Goes to whoever asks, and leaves the campaign's own figures as they are.
      world.outbox.send(person.email, MAIL, '/app');
      return { sent: true };
    }),
  };
}
