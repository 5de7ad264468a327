// The development service: what the hosted service answers, over a folder of sample data, so that every screen can be
// opened and tried. This file only joins its areas.
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { isDemoHost, SERVICE_APP_HOST } from '#shared/shell/local-hosts.ts';
import { demoPage } from '../desktop/main/served-pages/demo-page.ts';
import { findBrowser } from '../desktop/platform/find-browser.ts';
import { accountsArea } from './accounts/accounts-area.ts';
import { People } from './accounts/people.ts';
import { SentCodes } from './accounts/sent-codes.ts';
import { Sessions } from './accounts/sessions.ts';
import { signInPage } from './accounts/sign-in-pages.ts';
import { activityArea } from './activity/activity-area.ts';
import { adminArea } from './admin/admin-area.ts';
import { receivedArea } from './admin/received/received.ts';
import { type AiPace, aiArea } from './ai/ai-routes.ts';
import { diagramArea } from './ai/diagram-routes.ts';
import { docToolsArea } from './ai/doc-tools/doc-tools-area.ts';
import { insertSourcesArea } from './ai/insert-sources.ts';
import { modelPacksArea } from './ai/model-packs.ts';
import { pageIntelligenceArea } from './ai/page-intelligence/page-intelligence-area.ts';
import { pageWritingArea } from './ai/page-writing-routes.ts';
import { promptArea } from './ai/prompt-routes.ts';
import { writingArea } from './ai/writing/writing-area.ts';
import { audioArea } from './audio/audio-area.ts';
import { blocksArea } from './blocks/blocks-area.ts';
import { bookingArea } from './booking/booking-area.ts';
import { bookingPage } from './booking/booking-page.ts';
import { chatArea } from './chat/chat-area.ts';
import { classesArea } from './classes/class-routes.ts';
import { coursesArea } from './courses/course-routes.ts';
import { datasetsArea } from './datasets/dataset-routes.ts';
import { designsArea } from './designs/design-routes.ts';
import { exportsArea } from './exports/exports-area.ts';
import { feedArea } from './feed/feed-area.ts';
import { formsArea } from './forms/form-routes.ts';
import { gatesArea } from './gates/gates-area.ts';
import { keepDoors } from './gates/workspace-doors.ts';
import { githubArea } from './github/github-area.ts';
import { growthArea } from './growth/growth-area.ts';
import { mediaArea } from './media/media-area.ts';
import { membersArea } from './members/members-area.ts';
import { motionArea } from './motion/motion-area.ts';
import { Notices, noticesArea } from './notices/notices.ts';
import { Outbox } from './outbox/outbox.ts';
import { outboxPage } from './outbox/outbox-page.ts';
import { partnersArea } from './partners/partners-area.ts';
import { picturesArea } from './pictures/image-routes.ts';
import { computerAppPage } from './platform/computer-app.ts';
import { phoneAppPage } from './platform/phone-app.ts';
import { platformArea } from './platform/platform-area.ts';
import { postsArea } from './posts/posts-area.ts';
import { privateShareArea } from './private-share/private-share-area.ts';
import { publishingArea } from './publishing/publishing-area.ts';
import { publishSamples } from './publishing/sample-sites.ts';
import { answerOnSite } from './publishing/site-host.ts';
import { analysisArea } from './responses/analysis/analysis-area.ts';
import { gradingArea } from './responses/grading/grading-area.ts';
import { responsesArea } from './responses/responses-area.ts';
import { PageRooms } from './rooms/page-rooms.ts';
import { serveSync } from './rooms/sync-socket.ts';
import { searchArea } from './search/search-routes.ts';
import { API, answerCalls } from './serving/answer-calls.ts';
import { appFiles } from './serving/app-files.ts';
import type { MakeArea, World } from './serving/area.ts';
import { turnedAway } from './serving/asking-pages.ts';
import { createHttpServer } from './serving/http-server.ts';
import { openedDocuments } from './serving/opened-documents.ts';
import { ServicePages } from './serving/service-pages.ts';
import { sharingArea } from './sharing/sharing-area.ts';
import { supportArea } from './support/support-area.ts';
import { teammateArea } from './teammate/teammate-area.ts';
import { workflowsArea } from './workflows/workflows-area.ts';
import { fillNewWorkspaces, keepWorkspaces, openWorkspaces } from './workspaces/sample-workspaces.ts';
import { workspaceRoutes } from './workspaces/workspace-routes.ts';
import { workspacesArea } from './workspaces/workspaces-area.ts';

const AREAS: readonly MakeArea[] = [
  platformArea,
  accountsArea,
  workspacesArea,
  membersArea,
  gatesArea,
  classesArea,
  sharingArea,
  privateShareArea,
  noticesArea,
  activityArea,
  postsArea,
  searchArea,
  aiArea,
  pageIntelligenceArea,
  pageWritingArea,
  writingArea,
  docToolsArea,
  diagramArea,
  insertSourcesArea,
  promptArea,
  modelPacksArea,
  audioArea,
  mediaArea,
  chatArea,
  coursesArea,
  workflowsArea,
  feedArea,
  designsArea,
  formsArea,
  datasetsArea,
  bookingArea,
  githubArea,
  responsesArea,
  gradingArea,
  analysisArea,
  picturesArea,
  motionArea,
  publishingArea,
  blocksArea,
  exportsArea,
  supportArea,
  partnersArea,
  growthArea,
  adminArea,
  receivedArea,
  teammateArea,
];

/** Hears of an email or a text message: to whom, and what it says. */
export type SendMail = (to: string, text: string) => void;

export interface ServiceOptions {
  /** 0 takes a free one. */
  port: number;
  /** The service's own folder: its pages and the secret of its sign-ins. */
  folder: string;
  /** The folder with the built app. */
  built: string;
  /** The port on which the desktop program waits for the end of a sign-in. */
  desktopPort: number;
  /** Hears of all that people are sent, which "/outbox" lists too; otherwise it is printed. */
  sendMail?: SendMail;
  /** The teammate has a place of its own, at `SERVICE_TEAMMATE_HOST`. */
  teammateApart?: boolean;
  /** Admits only people who know this code. */
  invitationCode?: string;
  /** How fast the sample AI writes. */
  aiPace?: AiPace;
  /** Awaited before each question that comes before a build. Without it, nothing is asked. */
  intakePace?: () => Promise<unknown>;
  /** So long does a build wait for its design before it is parked. Without it, builds are offered none. */
  designWaitMs?: number;
  /** Awaited after each step of an explainer. */
  explainerPace?: () => Promise<unknown>;
  /** Awaited while the analysis console's sample model thinks. */
  reasoningPace?: () => Promise<unknown>;
  /** So many pictures a second has the film of an explainer while something moves in it. */
  filmPictures?: number;
  /** Awaited before each piece of a model. */
  packPace?: () => Promise<unknown>;
  /** Awaited once, before the first answer to staff that takes a long time to work out. */
  longFiguresPace?: () => Promise<unknown>;
}

export interface Service {
  /** Where programs ask. A browser that comes there is led on to the app. */
  origin: string;
  /** Where a browser has the app. */
  appOrigin: string;
  /** Ends when every page is in its file. */
  close(): Promise<void>;
}

export async function startService(options: ServiceOptions): Promise<Service> {
  const { port, folder, built } = options;
  const people = new People(join(folder, 'people.json'));
  const sessions = new Sessions(join(folder, 'sessions.json'), people);
  const places = join(folder, 'workspaces');
  const workspaces = await openWorkspaces(places, people.all);
  const rooms = new PageRooms();
  const outbox = new Outbox(options.sendMail);
  const file = appFiles(built);

  const server = createHttpServer(async (request) => {
    // First of all: nothing of the service answers there.
    if (isDemoHost(new URL(request.url).host))
      return demoPage(request, "'none'", (path) => file(new Request(new URL(path, request.url), request)));
    const site = await answerOnSite(workspaces, request, (asked) => answerCall(asked));
    if (site) return site;
    const { pathname } = new URL(request.url);
    const first = turnedAway(request) ?? (await opened.answer(request));
    if (first) return first;
    if (pathname.startsWith(`${API}/`)) return answerAndKeep(request);
    if (pathname === '/outbox') return outboxPage(outbox);
    const booking = bookingPage(pathname, workspaces);
    if (booking) return booking;
    return (
      phoneAppPage(pathname) ??
      computerAppPage(pathname) ??
      signInPage(request, people, sessions) ??
      opened.app(request)
    );
  });
  const answerAndKeep = async (request: Request): Promise<Response> => {
    const answer = await answerCall(request);
    if (request.method !== 'GET') {
      keepWorkspaces(places, workspaces);
      keepDoors(workspaces);
      sync.accessChanged();
      for (const area of areas) area.afterCall?.();
    }
    return answer;
  };
  const opened = openedDocuments(sessions, answerAndKeep, file, join(built, 'static', 'iframe-preload.js'));
  const sync = serveSync(server, { workspaces, rooms, sessions });
  const { changed, answered, commented, tellTeammate, tellTeam, devicesOnline, isThere, hangUp, namespace } =
    sync;
  const { tellOperators, hasOperators } = sync;
  const hiddenPages = new ServicePages({
    program: findBrowser(),
    profile: join(folder, 'drawing'),
    windowBrowser: () => null,
  });
  const world: World = {
    options,
    people,
    sessions,
    outbox,
    codes: new SentCodes(outbox),
    workspaces,
    adopted: [],
    places,
    rooms,
    notices: new Notices(),
    hiddenPages,
    changed,
    answered,
    commented,
    tellTeammate,
    tellTeam,
    devicesOnline,
    isThere,
    hangUp,
    tellOperators,
    hasOperators,
    namespace,
  };
  const areas = await Promise.all(AREAS.map((make) => make(world)));
  const tables = areas.map(({ routes = {} }) => routes);
  const answerCall = answerCalls(world, [...tables, workspaceRoutes(world, areas)]);
  await fillNewWorkspaces(
    workspaces,
    areas.flatMap(({ sample }) => sample ?? []),
  );
  // What a service that was killed had begun is done before anybody asks for it.
  await Promise.all(workspaces.map(({ store }) => store.takeUp()));
  await publishSamples(workspaces);

  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, '127.0.0.1', resolve);
  });
  const taken = (server.address() as AddressInfo).port;
  return {
    origin: `http://127.0.0.1:${taken}`,
    appOrigin: `http://${SERVICE_APP_HOST}:${taken}`,
    async close() {
      sync.updating();
      await rooms.end();
      await Promise.all(workspaces.map(({ store }) => store.allWhole()));
      await Promise.all([hiddenPages.end(), ...areas.map((area) => area.end?.())]);
      await sync.endLines();
      const closed = sync.close();
      // Browsers keep theirs open for the next request.
      server.closeAllConnections();
      await closed;
    },
  };
}
