// Where somebody is in the contractors' portal. Its address tells, so a link, Back and a reload lead to the same place.
import { readQuery } from '../../core/address/address-bar.ts';

export type ContractorRoute =
  | { kind: 'board' | 'jobs' | 'profile' }
  | { kind: 'job'; jobId: string }
  /** For one job, or for none yet. */
  | { kind: 'apply'; jobId: string | null }
  /** With one task open, or none. */
  | { kind: 'tasks'; taskId: string | null };

const ROOT = '/contractor';

export function parseRoute(path: string, query: string): ContractorRoute {
  const rest = path.replace(/^\/contractor(?:\/|$)/, '').replace(/\/+$/, '');
  const [place, id] = rest.split('/').map(decoded);
  const asked = readQuery(query);
  if (place === 'jobs') return id ? { kind: 'job', jobId: id } : { kind: 'jobs' };
  if (place === 'apply') return { kind: 'apply', jobId: asked.get('jobId') };
  if (place === 'tasks') return { kind: 'tasks', taskId: id ?? null };
  if (place === 'profile') return { kind: 'profile' };
  // As older links have it.
  const view = asked.get('view');
  if (view === 'tasks') return { kind: 'tasks', taskId: null };
  return { kind: view === 'profile' ? 'profile' : 'board' };
}

export function routeToUrl(route: ContractorRoute): string {
  switch (route.kind) {
    case 'jobs':
    case 'profile':
      return `${ROOT}/${route.kind}`;
    case 'job':
      return `${ROOT}/jobs/${encodeURIComponent(route.jobId)}`;
    case 'apply':
      return `${ROOT}/apply${route.jobId === null ? '' : `?jobId=${encodeURIComponent(route.jobId)}`}`;
    case 'tasks':
      return `${ROOT}/tasks${route.taskId === null ? '' : `/${encodeURIComponent(route.taskId)}`}`;
    default:
      return ROOT;
  }
}

/** Undefined for what can't be decoded: its list opens. */
function decoded(segment: string): string | undefined {
  try {
    return decodeURIComponent(segment);
  } catch {
    return undefined;
  }
}
