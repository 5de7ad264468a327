// Whom each reader has blocked, and whether they have said that they are an adult. It is forgotten when the service ends.
import type { Person } from './people.ts';
import { refusal } from './refusal.ts';

/** Null for a route that is about something else. */
export function safetyRoutes() {
  const blocked = new Map<string, ReadonlySet<string>>();
  const adults = new Set<string>();

  return async (route: string, request: Request, { id }: Person): Promise<Response | null> => {
    if (route === 'POST /safety/age-confirm') adults.add(id);
    else if (route === 'POST /safety/block') {
      const userId = ((await request.json().catch(() => null)) as { userId?: unknown } | null)?.userId;
      if (typeof userId !== 'string' || userId === id) return refusal(400, 'Name somebody else to block');
      blocked.set(id, new Set(blocked.get(id)).add(userId));
    } else if (route !== 'GET /safety/me') return null;
    return Response.json({ blockedUserIds: [...(blocked.get(id) ?? [])], matureConfirmed: adults.has(id) });
  };
}
