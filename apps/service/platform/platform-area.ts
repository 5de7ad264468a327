// What the app asks before it knows who the person is, and the records that it sends and nobody reads here.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { HealthRoutes } from '#shared/service/health.ts';
import type { FlagRoutes } from '#shared/service/platform-flags.ts';
import { webBuildIn } from '#shared/shell/web-build.ts';
import { podOf } from '../admin/machines/server-pod.ts';
import { flagsOf } from '../admin/switches/platform-flags.ts';
import { promptLinksOf } from '../admin/switches/prompt-links.ts';
import { sideInWaitingGame } from '../admin/switches/waiting-game.ts';
import { type Area, everybody, type Routes, type RoutesFor, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { PHONE_RELEASES, PHONE_STORES, phoneAppRoutes } from './phone-app.ts';
import { SERVICE_VERSION } from './service-version.ts';

/** A page of the app's own, in place of one on a film platform. */
const FILM = '/showcase/film/film.html';

/**
 * For records that are only taken in: it answers with nothing and never looks at the body.
 */
const unread = everybody(() => undefined);

/**
 * Gathers the routes of the platform. Most answers are fixed values; the experiment's flag, the
 * prompt links, the pod's state and the built page are looked up anew at each call, so a change
 * there shows in the next answer.
 */
export function platformArea(world: World): Area {
  const { invitationCode, built } = world.options;
  return {
    routes: {
      'GET /branding': everybody(() => ({
        name: 'Lumivex',
        domain: 'lumivex.test',
        aiName: 'Vyr',
        invitationOnlyMode: Boolean(invitationCode),
        allowOfflineEditing: true,
        support: { email: 'emil@lumivex.test', account: 'emil@lumivex.test' },
        film: { wide: FILM, tall: FILM, seconds: 53 },
      })),
      'GET /platform-flags/public': everybody(() => ({
        chat: true,
        chatGuests: true,
        motionExplainers: true,
      })),
      'GET /platform-flags/client': everybody(({ person }) => ({
        createSheet: true,
        pageChangeBarVariant: 'bar',
        genWaitGame: true,
        genWaitGameExperiment: flagsOf(world).isOn('gen-wait-game-experiment'),
        genWaitGameVariant: person && sideInWaitingGame(person.id),
        chat: true,
        chatBuilds: true,
        feedRun: true,
        slidesVideo: true,
        motionExplainers: true,
        teammate: true,
      })),
      'GET /prompt-links/:slug': everybody(({ param, query, request }) => {
        // Most have never chosen a language here: the app is in that of their browser then.
        const ofBrowser = request.headers.get('accept-language')?.split(/[,;]/)[0];
        // A language in the address goes before the browser's, and an empty one counts as none. Of
        // "de-CH,de;q=0.9" the first entry, "de-CH", is used; without the header it is undefined.
        const prompt = promptLinksOf(world).follow(param('slug'), query.get('locale') || ofBrowser);
        return prompt ? { prompt } : refusal(404, 'No such link');
      }),
      'GET /health': everybody(async () => {
        // Asked before anything is read from the disk: while the pod isn't up, the answer is 503
        // and names no build.
        if (!podOf(world).isUp) return refusal(503, 'The service is starting.');
        // Read at each call and not once at the start, so that a new build is told without a
        // restart. If the file can't be read, the page counts as empty and the service still
        // answers as healthy.
        const page = await readFile(join(built, 'app', 'index.html'), 'utf8').catch(() => '');
        const version = webBuildIn(page);
        // Without a known build the field is left out altogether, not sent empty. The page's
        // script "index-DraSkRRz.js" gives the version "DraSkRRz".
        return { ...(version && { version }), tiravel: { phones: PHONE_RELEASES } };
      }),
      'GET /version': everybody(() => ({ version: SERVICE_VERSION })),
      'GET /consent-policy': everybody(() => ({ country: null, requiresConsent: true, gpc: false })),
      'GET /mobile/config': everybody(() => ({ disabledCaps: [], ...PHONE_STORES })),
      ...phoneAppRoutes,
      'GET /pixels': everybody(() => ({ snippets: [], conversions: {}, metaEvents: [] })),
      '* /log/*': unread,
      '* /analytics/*': unread,
      '* /events/*': unread,
      '* /create-flows/*': unread,
    } satisfies RoutesFor<FlagRoutes & HealthRoutes> & Routes,
  };
}
