// A running service as tests ask it, each time as one of the sample people.
import type { Service } from '../service.ts';

/** `now` answers the service of the moment: a test may have started it anew. */
export function asksOf(now: () => Service) {
  return {
    /** Answers the person's cookie. */
    async signIn(person: string): Promise<string> {
      const page = await fetch(`${now().origin}/sign-in/${person}`, { redirect: 'manual' });
      return page.headers.getSetCookie().join('; ');
    },

    /** A route as "GET /feed". Without a cookie nobody is signed in. */
    async ask(cookie: string, route: string, body?: object) {
      const [method, path] = route.split(' ');
      const headers = { 'Content-Type': 'application/json', Cookie: cookie };
      const answer = await fetch(`${now().origin}/api/v1${path}`, {
        method,
        headers,
        body: body && JSON.stringify(body),
      });
      // biome-ignore lint/suspicious/noExplicitAny: answers of many routes.
      return { status: answer.status, said: (await answer.json().catch(() => null)) as any };
    },
  };
}
