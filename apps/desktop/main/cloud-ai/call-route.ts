// Which maker and model the service names for a call.
import { AiUnavailableError } from '#shared/device-ai/ai-unavailable.ts';

export interface CallRoute {
  vendor: string;
  model: string;
  longContextModel?: string;
  longContextThresholdTokens?: number;
}

export interface CallRoutes {
  loadRouting(authToken?: string): Promise<{ calls?: Record<string, CallRoute | undefined> }>;
  /** Nothing when each maker's usual model is to answer. */
  resolveCallRoute(
    callId: string | undefined,
    authToken: string | undefined,
    size?: { inputTokens?: number },
  ): Promise<CallRoute | undefined>;
}

export interface CallRoutesNeeds {
  /** Where the service answers. */
  apiBase: string;
  /**
   * Asked anew at each resolve, because both can change while the app runs.
   */
  isPrivate: () => boolean;
  isOnline: () => boolean;
}

type Routing = { calls?: Record<string, CallRoute | undefined> };

export function createCallRoutes({ apiBase, isPrivate, isOnline }: CallRoutesNeeds): CallRoutes {
  // Holds the promise rather than its result, so calls that come while the first is loading share
  // one request.
  let loading: Promise<Routing> | undefined;

  const load = async (authToken?: string): Promise<Routing> => {
    const answer = await fetch(`${apiBase}/api/v1/ai/routing`, {
      headers: { accept: 'application/json', ...(authToken && { authorization: `Bearer ${authToken}` }) },
    });
    if (!answer.ok) throw new Error(`[ai-routing-client] GET /api/v1/ai/routing → ${answer.status}`);
    // A body of null becomes an empty object, so that reading calls from it doesn't throw.
    return Object(await answer.json());
  };
  const loadRouting = (authToken?: string) => {
    loading ??= load(authToken).catch((error) => {
      // A failed load is forgotten, so the next call tries again; a successful one is kept for
      // good.
      loading = undefined;
      throw error;
    });
    return loading;
  };

  return {
    loadRouting,
    // The order matters: without a call id nothing is checked, and private or offline throws even
    // where no token is given. A missing token or a failed load gives undefined instead, which
    // leaves the choice to the maker's usual model.
    async resolveCallRoute(callId, authToken, { inputTokens } = {}) {
      if (!callId) return undefined;
      if (isPrivate()) throw new AiUnavailableError('private');
      if (!isOnline()) throw new AiUnavailableError('offline');
      if (!authToken) return undefined;
      let routing: Routing;
      try {
        routing = await loadRouting(authToken);
      } catch (error) {
        const message = error instanceof Error ? error.message : String(error);
        console.warn('[ai-routing-client] load failed, falling back to defaults:', message);
        return undefined;
      }
      const { calls } = routing;
      // Own keys only: an id such as "toString" would otherwise find an inherited function.
      const route = calls && Object.hasOwn(calls, callId) ? calls[callId] : undefined;
      // Without a threshold no input counts as long. With one of 1000, 1000 tokens keep the usual
      // model and 1001 switch.
      const { longContextModel, longContextThresholdTokens = Number.POSITIVE_INFINITY } = route ?? {};
      const isLong = inputTokens !== undefined && inputTokens > longContextThresholdTokens;
      // The switch is made on a copy, as the route belongs to the routing that later calls share.
      return route && longContextModel && isLong ? { ...route, model: longContextModel } : route;
    },
  };
}
