// Tells a booking widget on a published site which role its visitor has on one dataset, so that it knows whether to
// offer the way to the bookings. It always answers once, with nulls for whatever went wrong, and only ever tells a page
// of the hosted sites.
import { ROLE_PROBE, type RoleAnswer, type RoleProbeMessage } from '#shared/service/role-probe.ts';
import { TOKEN_KEY } from '#shared/shell/auth-token.ts';

/** `sitesDomain` is what the hosts of published sites end in. */
export async function probeRole(page: Window, sitesDomain: string): Promise<void> {
  const ds = new URLSearchParams(page.location.search).get('ds')?.trim() ?? '';
  const answer = ds ? await askRole(ds) : NOTHING;
  const parent = parentOrigin(page);
  if (!parent || !isHostedSite(parent, page.location.protocol, sitesDomain)) return;
  try {
    page.parent.postMessage({ type: ROLE_PROBE, ds, ...answer } satisfies RoleProbeMessage, parent);
  } catch {
    // Whoever asked has gone.
  }
}

/** Published sites are the hosts below the domain, reached the way this page is. */
export function isHostedSite(origin: string, protocol: string, sitesDomain: string): boolean {
  if (!sitesDomain || !URL.canParse(origin)) return false;
  const site = new URL(origin);
  return site.protocol === protocol && site.host.endsWith(`.${sitesDomain.toLowerCase()}`);
}

const NOTHING: RoleAnswer = { role: null, viewUrl: null };

async function askRole(ds: string): Promise<RoleAnswer> {
  const token = storedToken();
  try {
    const response = await fetch(`/api/v1/datasets/${encodeURIComponent(ds)}/role`, {
      credentials: 'include',
      headers: { Accept: 'application/json', ...(token ? { Authorization: `Bearer ${token}` } : {}) },
    });
    if (!response.ok) return NOTHING;
    const { role, viewUrl } = Object(await response.json()) as Partial<RoleAnswer>;
    return { role: role ?? null, viewUrl: viewUrl ?? null };
  } catch {
    return NOTHING;
  }
}

function storedToken(): string | null {
  try {
    return localStorage.getItem(TOKEN_KEY);
  } catch {
    return null;
  }
}

/** As the browser tells it, else where the frame was opened from. */
function parentOrigin(page: Window): string | null {
  const { ancestorOrigins } = page.location;
  if (ancestorOrigins?.[0]) return ancestorOrigins[0];
  const { referrer } = page.document;
  return URL.canParse(referrer) ? new URL(referrer).origin : null;
}
