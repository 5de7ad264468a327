// The development service: what the hosted service answers, over a folder of sample data, so that every screen can be
// opened and tried. This file only joins its areas.
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { accountRoutes, refusal } from './accounts/account-routes.ts';
import { Sessions } from './accounts/sessions.ts';
import { PageRooms } from './rooms/page-rooms.ts';
import { serveSync } from './rooms/sync-socket.ts';
import { appFiles } from './serving/app-files.ts';
import { createHttpServer } from './serving/http-server.ts';
import { openWorkspaces } from './workspaces/sample-workspaces.ts';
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
}

export interface Service {
  origin: string;
  /** Ends when every page is in its file. */
  close(): Promise<void>;
}

export async function startService({ port, folder, built, desktopPort }: ServiceOptions): Promise<Service> {
  const workspaces = await openWorkspaces(join(folder, 'workspaces'));
  const sessions = new Sessions(join(folder, 'secret'));
  const rooms = new PageRooms();
  const account = accountRoutes({
    sessions,
    desktopReturn: `http://127.0.0.1:${desktopPort}/auth/native/return`,
  });
  const file = appFiles(built);

  const server = createHttpServer(async (request) => {
    const { pathname } = new URL(request.url);
    const ofAccount = await account(request);
    if (ofAccount) return ofAccount;
    const person = sessions.whoAsks(request.headers);
    if (!pathname.startsWith('/api/v1/')) {
      const isPlace = request.headers.get('sec-fetch-dest') === 'document';
      return isPlace && !person ? Response.redirect(new URL('/sign-in', request.url), 302) : file(request);
    }
    const open = OPEN_TO_ALL[`${request.method} ${pathname.slice('/api/v1'.length)}`];
    if (open) return Response.json(open);
    if (!person) return refusal(401, 'Not signed in');
    if (/^\/api\/v1\/(?:log|analytics|events)(?:\/|$)/.test(pathname))
      return new Response(null, { status: 204 });
    return (await answerInWorkspace(request, person)) ?? refusal(404, 'Not Found');
  });
  const sync = serveSync(server, { workspaces, rooms, sessions });
  const answerInWorkspace = workspaceRoutes({ workspaces, rooms, changed: sync.changed });

  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, '127.0.0.1', resolve);
  });
  return {
    origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    async close() {
      await rooms.allStored();
      await sync.close();
    },
  };
}

/** What the app asks before it knows who the person is. */
const OPEN_TO_ALL: Record<string, unknown> = {
  'GET /branding': {
    name: 'Lumivex',
    domain: 'lumivex.test',
    aiName: 'Vyr',
    invitationOnlyMode: false,
    allowOfflineEditing: true,
  },
  'GET /invitations/status': { enabled: false },
  'GET /platform-flags/public': {},
  'GET /platform-flags/client': {},
  'GET /version': { version: 'development' },
  'GET /consent-policy': { country: null, requiresConsent: true, gpc: false },
  'GET /pixels': { snippets: [], conversions: {}, metaEvents: [] },
};
