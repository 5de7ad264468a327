// The contractors' portal: its address says what is open, and the service who somebody is there. Strangers see the open jobs and
// apply; contractors work.
import { type ReactNode, useEffect } from 'react';
import { replaceAddress } from '../../core/address/address-bar.ts';
import { useAddress } from '../../core/address/use-address.ts';
import { useAskBeforeLeaving } from '../../core/form/ask-before-leaving.ts';
import { Unread } from '../../core/kit/notices/unread.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { apiErr } from '../../core/service/api-err.ts';
import { ask } from '../../core/service/ask.ts';
import { useAnswer } from '../../core/service/use-answer.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { useApplicationDraft } from '../form/application-draft.ts';
import { PortalFrame, useOwnRecord } from '../kit/portal-frame.tsx';
import { partnerRequest } from '../kit/requests.ts';
import { Applicant } from './applicant.tsx';
import type { ApplicationDraft } from './application/application-draft.ts';
import { parseRoute, routeToUrl } from './contractor-route.ts';
import { useHasTaskDrafts } from './tasks/task-drafts.ts';
import { Workplace } from './workplace.tsx';
import '../kit/portal-parts.css';
import './contractor.css';

/**
 * The address and the person's own record decide everything below. The address is parsed into a
 * route on each render, and the record says which lists are wanted and whether Workplace or
 * Applicant is drawn. A change to the route alone keeps the answers and drafts, as they are held
 * here, above both.
 */
export function ContractorDashboard(): ReactNode {
  const { t } = useTranslation();
  const { path, query } = useAddress();
  const route = parseRoute(path, query);
  const address = routeToUrl(route);
  // A rewritten address parses to the same place, so this settles by itself:
  // "/contractor?view=tasks" becomes "/contractor/tasks", which is then left alone.
  useEffect(() => {
    // Older links, and those whose end can't be read.
    if (address !== path + query) replaceAddress(address);
  }, [address, path, query]);

  const me = useOwnRecord('GET /contractor/me');
  const isKnown = me.answer !== undefined;
  // The key stays null until the own record has come. Strangers get the jobs too, so an answer
  // without a contractor is enough.
  const jobs = useAnswer(
    'jobs',
    isKnown ? 'jobs' : null,
    async (signal) => (await ask('GET /contractor/jobs', {}, { ...partnerRequest, signal })).jobs,
    apiErr,
  );
  // This key also needs a contractor in the record, so nobody else's page may wait for tasks.
  const tasks = useAnswer(
    'tasks',
    me.answer?.contractor ? 'tasks' : null,
    async (signal) => (await ask('GET /contractor/tasks', {}, { ...partnerRequest, signal })).tasks,
    apiErr,
  );
  const again = async (): Promise<void> => {
    await Promise.all([me.again(), jobs.again(), tasks.again()]);
  };

  const { typed, onTyped, forget } = useApplicationDraft<ApplicationDraft>('contractor', me.answer);
  const hasTaskDrafts = useHasTaskDrafts();
  // Keys are counted, not values: an entry that was typed and then emptied still counts until the
  // draft is forgotten.
  useAskBeforeLeaving(hasTaskDrafts || Object.keys(typed).length > 0);
  const application = {
    typed,
    onTyped,
    // The draft is forgotten after the new record is there. If asking anew throws, forget isn't
    // reached and the typed entries stay.
    onDone: async () => {
      await again();
      forget();
    },
  };

  return (
    <PortalFrame
      title={t('contractor.title')}
      me={me}
      shown={me.answer && `${address} ${me.answer.application?.status}`}
    >
      {(record) => {
        const { contractor } = record;
        // Jobs come first, so when both lists have failed, the notice is about the jobs.
        const unread = [jobs, tasks].find(({ failure }) => failure !== null);
        // A failure takes the whole page only where an answer is lacking. With earlier answers at
        // hand the page stays and the notice stands above it. Past this line a contractor's tasks
        // are there, which the assertion below relies on.
        if (!jobs.answer || (contractor && !tasks.answer))
          return unread ? <Unread {...unread} /> : <Skeleton h={320} />;
        const shared = { route, me: record, jobs: jobs.answer, application };
        return (
          <>
            {unread && <Unread {...unread} />}
            {contractor ? (
              <Workplace {...shared} contractor={contractor} tasks={tasks.answer!} onChanged={again} />
            ) : (
              <Applicant {...shared} />
            )}
          </>
        );
      }}
    </PortalFrame>
  );
}
