// The development service: what the hosted service answers, over a folder of sample data, so that every screen can be
// opened and tried. This file only joins its areas.
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { accountRoutes, signInWith } from './accounts/account-routes.ts';
import { invitationRoutes } from './accounts/invitations.ts';
import { MailedCodes, type SendMail } from './accounts/mailed-codes.ts';
import { newcomerRoutes } from './accounts/newcomer-routes.ts';
import { People } from './accounts/people.ts';
import { refusal } from './accounts/refusal.ts';
import { safetyRoutes } from './accounts/safety-routes.ts';
import { Sessions } from './accounts/sessions.ts';
import { type AiPace, aiRoutes } from './ai/ai-routes.ts';
import { designRoutes } from './designs/design-routes.ts';
import { imageService } from './pictures/image-routes.ts';
import { PageRooms } from './rooms/page-rooms.ts';
import { serveSync } from './rooms/sync-socket.ts';
import { appFiles } from './serving/app-files.ts';
import { createHttpServer } from './serving/http-server.ts';
import { accessRoutes } from './workspaces/access-routes.ts';
import { courseRoutes } from './workspaces/course-routes.ts';
import { deliveryRoutes } from './workspaces/deliveries.ts';
import { guestStatus } from './workspaces/guest-status.ts';
import { joinRoutes } from './workspaces/join-routes.ts';
import { newWorkspaceRoute } from './workspaces/new-workspace-route.ts';
import { Notices } from './workspaces/notices.ts';
import { answerOnSite, publishStatus } from './workspaces/published-sites.ts';
import { reachRoutes } from './workspaces/reach-routes.ts';
import { openOwnWorkspace, openWorkspaces, ownWorkspaceName } from './workspaces/sample-workspaces.ts';
import { searchRoutes } from './workspaces/search-routes.ts';
import { sharedWorkspaceRead } from './workspaces/shared-folders.ts';
import { transferRoutes } from './workspaces/transfers.ts';
import { workspaceRoutes } from './workspaces/workspace-routes.ts';

export interface ServiceOptions {
  /** 0 takes a free one. */
  port: number;
  /** The service's own folder: its pages and the secret of its sign-ins. */
  folder: string;
  /** The folder with the built app. */
  built: string;
  /** The port on which the desktop program waits for the end of a sign-in. */
  desktopPort: number;
  /** Takes the codes that people are sent; otherwise they are printed. */
  sendMail?: SendMail;
  /** Admits only people who know this code. */
  invitationCode?: string;
  /** How fast the sample AI writes. */
  aiPace?: AiPace;
}

export interface Service {
  origin: string;
  /** Ends when every page is in its file. */
  close(): Promise<void>;
}

export async function startService(options: ServiceOptions): Promise<Service> {
  const { port, folder, built, desktopPort, invitationCode } = options;
  const people = new People(join(folder, 'people.json'));
  const places = join(folder, 'workspaces');
  const workspaces = await openWorkspaces(places, people.all);
  const sessions = new Sessions(join(folder, 'secret'), people);
  const rooms = new PageRooms();
  const account = accountRoutes({
    sessions,
    people,
    desktopReturn: `http://127.0.0.1:${desktopPort}/auth/native/return`,
  });
  const newcomer = newcomerRoutes({
    people,
    codes: new MailedCodes(options.sendMail),
    signedIn: signInWith(sessions),
    async welcome(person) {
      const own = workspaces.find(({ slug }) => slug === person.id);
      if (own) own.name = ownWorkspaceName(person);
      else workspaces.push(await openOwnWorkspace(places, person));
    },
    adopt(guest, { id }) {
      for (const { roles } of workspaces) if (roles[guest.id] === 'OWNER') roles[id] = 'OWNER';
    },
  });
  const invitation = invitationRoutes(invitationCode);
  const newWorkspace = await newWorkspaceRoute(workspaces, places);
  const joining = joinRoutes(workspaces);
  const course = courseRoutes(workspaces);
  const guest = guestStatus(workspaces);
  const reach = reachRoutes(workspaces);
  const notices = new Notices(people, workspaces);
  const access = accessRoutes(workspaces, notices);
  const safety = safetyRoutes();
  const ai = aiRoutes(workspaces, rooms, options.aiPace);
  const file = appFiles(built);

  const server = createHttpServer(async (request) => {
    const site = await answerOnSite(workspaces, request);
    if (site) return site;
    const { pathname } = new URL(request.url);
    const person = sessions.whoAsks(request.headers);
    if (!pathname.startsWith(API)) return (await account(request)) ?? file(request);
    const route = `${request.method} ${pathname.slice(API.length - 1)}`;
    const open = OPEN_TO_ALL[route];
    if (open) return Response.json(invitationCode ? { ...open, invitationOnlyMode: true } : open);
    const design = designRoutes(route, request);
    if (design) return design;
    const ofPeople =
      (await invitation(route, request)) ??
      (await newcomer(route, request, person)) ??
      (await account(request));
    if (ofPeople) return ofPeople;
    if (/^\/api\/v1\/(?:log|analytics|events|create-flows)(?:\/|$)/.test(pathname))
      return new Response(null, { status: 204 });
    if (!person) return refusal(401, 'Not signed in');
    const sharedIn = await sharedWorkspaceRead(route, request, person, workspaces);
    if (sharedIn) return (await answerInWorkspace(request, person, sharedIn)) ?? refusal(404, 'Not Found');
    return (
      (await newWorkspace(route, request, person)) ??
      (await searchRoutes(workspaces, route, request, person)) ??
      (await joining(route, request, person)) ??
      (await guest(route, person)) ??
      (await course(route, request, person)) ??
      (await ai(route, request, person)) ??
      (await reach(route, request, person)) ??
      (await access(route, request, person)) ??
      (await safety(route, request, person)) ??
      (await transfer(route, request, person)) ??
      (await delivery(route, request, person)) ??
      publishStatus(workspaces, route, request, person) ??
      notices.answer(route, request, person) ??
      (await answerInWorkspace(request, person)) ??
      refusal(404, 'Not Found')
    );
  });
  const sync = serveSync(server, { workspaces, rooms, sessions });
  const carrier = { workspaces, rooms, changed: sync.changed };
  const transfer = transferRoutes(carrier);
  const delivery = deliveryRoutes(carrier, notices);
  const images = imageService(folder, built);
  const answerInWorkspace = workspaceRoutes({
    ...{ workspaces, rooms, images, changed: sync.changed },
    said: (workspace, remark, by) => notices.said(workspace, remark, by),
  });

  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, '127.0.0.1', resolve);
  });
  return {
    origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    async close() {
      await rooms.allStored();
      await images.end();
      const closed = sync.close();
      // Browsers keep theirs open for the next request.
      server.closeAllConnections();
      await closed;
    },
  };
}

const API = '/api/v1/';

/** What the app asks before it knows who the person is. */
const OPEN_TO_ALL: Record<string, object> = {
  'GET /branding': {
    name: 'Lumivex',
    domain: 'lumivex.test',
    aiName: 'Vyr',
    invitationOnlyMode: false,
    allowOfflineEditing: true,
  },
  'GET /platform-flags/public': {},
  'GET /platform-flags/client': {},
  'GET /version': { version: 'development' },
  'GET /consent-policy': { country: null, requiresConsent: true, gpc: false },
  'GET /mobile/config': { disabledCaps: [] },
  'GET /pixels': { snippets: [], conversions: {}, metaEvents: [] },
};
