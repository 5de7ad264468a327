// The one way in which the console asks the service. The client says nothing of a failure: each screen has its own words.
import type {
  Company,
  ExperimentStatus,
  KelvoraRoutes,
  NewObservation,
} from '#shared/service/growth/kelvora.ts';
import { addressOfRoute, type NamesIn } from '#shared/service/routes.ts';
import { type ApiOptions, apiFetch } from '../../../core/service/api-client.ts';

/**
 * Each entry binds one route of the service to named arguments, so that screens write neither
 * paths nor methods. An entry hands its route and parameters to a caller made by asking(), which
 * builds the address and sends the request through apiFetch. The callers are constants defined
 * further down; that works because the entries are functions and read them only when called. Types
 * follow from the route string: it settles the parameters, the body and the answer.
 */
export const kl = {
  companies: () => get('GET /kelvora/companies', {}),
  createCompany: (company: Omit<Company, 'id'>) => post('POST /kelvora/companies', {}, company),
  overview: (company: string) => get('GET /kelvora/companies/:company', { company }),
  events: (company: string) => get('GET /kelvora/companies/:company/events', { company }),
  getAssumption: (company: string, assumption: string) =>
    get('GET /kelvora/companies/:company/assumptions/:assumption', { company, assumption }),

  analyze: (company: string) => think('POST /kelvora/companies/:company/analyze', { company }),
  generateAssumptions: (company: string) => think('POST /kelvora/companies/:company/assumptions', { company }),
  selectInvestigation: (company: string) =>
    think('POST /kelvora/companies/:company/investigation', { company }),
  designExperiment: (company: string) => think('POST /kelvora/companies/:company/experiments', { company }),
  interpret: (company: string, experiment: string) =>
    think('POST /kelvora/companies/:company/experiments/:experiment/interpret', { company, experiment }),

  /** What the company is in the person's own words, or what the console took it for with their corrections. */
  describe: (company: string, text: string) =>
    post('POST /kelvora/companies/:company/describe', { company }, { text }),
  createEvidence: (company: string, observation: NewObservation) =>
    post('POST /kelvora/companies/:company/evidence', { company }, observation),
  moveExperiment: (company: string, experiment: string, status: ExperimentStatus) =>
    patch('PATCH /kelvora/companies/:company/experiments/:experiment', { company, experiment }, { status }),
  // No body is passed here, and BodyOf lets that compile only for a route that declares none.
  confirmMove: (company: string, move: string) =>
    post('POST /kelvora/companies/:company/moves/:move/confirm', { company, move }),
  recordDecision: (company: string, text: string) =>
    post('POST /kelvora/companies/:company/decisions', { company }, { text }),
};

const get = asking<'GET'>();
const post = asking<'POST'>();
/** The service reasons for minutes, and must not begin twice. */
const think = asking<'POST'>({ timeoutMs: 180_000, noRetry: true });
const patch = asking<'PATCH'>();

/**
 * Picks the routes of one method by their prefix: for 'GET' the key 'GET /kelvora/companies' stays
 * and 'POST /kelvora/companies' drops out.
 */
type Asked<Method extends string> = Extract<keyof KelvoraRoutes, `${Method} ${string}`>;
/**
 * A tuple, so that it can be spread as the last argument: a route with a body demands exactly one
 * more argument, and a route without one accepts none.
 */
type BodyOf<Route extends keyof KelvoraRoutes> = KelvoraRoutes[Route] extends { body: infer Body }
  ? [Body]
  : [];

/**
 * Called with the method alone, so that the returned function can still infer the route from its
 * first argument.
 */
function asking<Method extends string>(options?: ApiOptions) {
  return <Route extends Asked<Method>>(
    route: Route,
    parameters: Readonly<Record<NamesIn<Route>, string>>,
    ...[body]: BodyOf<Route>
  ): Promise<KelvoraRoutes[Route]['answer']> => {
    const { method, path } = addressOfRoute(route, parameters);
    // The silent flag comes after the spread, so no options given to asking() can switch it off.
    return apiFetch(method, path, body, { ...options, silent: true });
  };
}
