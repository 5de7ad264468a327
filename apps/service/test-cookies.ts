// For tests that ask the service as one of its sample people.

/** What their browser sends along once they have signed in. */
export async function cookieOf(origin: string, person: string): Promise<string> {
  const answer = await fetch(`${origin}/sign-in/${person}`, { redirect: 'manual' });
  return answer.headers
    .getSetCookie()
    .map((line) => line.split(';')[0])
    .join('; ');
}
