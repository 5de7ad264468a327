// The galleries of designs and of templates: those that come with the desktop program, as the staff offer them. Anybody may look at them; who may write in a workspace
// can make pages of them there.
import { join } from 'node:path';
import { childRel } from '#shared/files/local-key.ts';
import { FROM_KIT_ROUTE } from '#shared/page/making/kit-request.ts';
import { fromKitRoutes } from '../../desktop/main/design-kits/kit-routes.ts';
import type { KitStock } from '../../desktop/main/design-kits/shipped-kits.ts';
import { readCall } from '../../desktop/main/local-api/api-call.ts';
import { templateRoute } from '../../desktop/main/local-api/routes/starters.ts';
import { kitReviewOf } from '../admin/template-kits/kit-review.ts';
import { type Area, type Call, everybody, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';

/**
 * The answer to a template search while options.designWaitMs is not set. The search route then
 * returns this at once and doesn't reach the stock.
 */
const NO_DESIGNS = { enabled: false, results: [] };

export function designsArea(world: World): Area {
  const { options, rooms } = world;
  const kits = kitReviewOf(world);
  // Makes one handler for one stock, so that the routes can share it. The handler turns the web
  // request into the call that the desktop's template route reads, and turns what comes back into
  // a web response.
  const answerFrom = (stock: KitStock) => {
    const templates = templateRoute({
      build: () => null,
      staticRoot: join(options.built, 'static'),
      stock,
    });
    return everybody(async ({ request, json }: Call) => {
      const { method, headers } = request;
      // readCall takes bytes, so the JSON that was already parsed is written out again. A GET has
      // no body to parse and passes null.
      const body = method === 'GET' ? null : new TextEncoder().encode(JSON.stringify(await json()));
      const call = readCall({ method, url: new URL(request.url), body, headers });
      const found = await templates(call);
      // The found answer is passed twice: once for its body, and once as the settings from which
      // Response takes status and headers. Nothing found becomes a 404.
      return found ? new Response(found.body, found) : refusal(404, 'Not Found');
    });
  };
  const answer = answerFrom(kits);
  return {
    routes: {
      'GET /templates': answer,
      'GET /templates/:design/files': answer,
      'GET /templates/:design/grounding': answer,
      'GET /templates/:design/instructions': answer,
      'GET /templates/popular': answer,
      'POST /templates/search': options.designWaitMs === undefined ? everybody(() => NO_DESIGNS) : answer,
      'GET /templates/sample': answer,
      'GET /templates/:design/preview': answerFrom(kits.withWaiting),
      'GET /templates/:design/seed': answer,
    },
    workspaceRoutes(workspace) {
      const { store } = workspace;
      const routes = fromKitRoutes(store, undefined, kits);
      // Of the routes that fromKitRoutes makes, this is the one handed on. The exclamation mark
      // rests on its having an entry under exactly this key.
      const make = routes[`POST ${FROM_KIT_ROUTE}`]!;
      return {
        async [`POST ${FROM_KIT_ROUTE}`](call, rest) {
          const { folderPath, fileName, replace } = call.json();
          // A call that replaces no named file goes straight to the desktop's route, since there
          // is no existing page whose readers would have to hear of it.
          if (replace !== true || typeof fileName !== 'string') return make(call, rest);
          // Whoever has the page open sees its new design.
          const rel = childRel(store.relOf(folderPath), fileName, store.rules);
          return rooms.savedBy(workspace, rel, async () => make(call, rest));
        },
      };
    },
  };
}
