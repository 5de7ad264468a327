// The names by which routing knows the AI calls that go to routes of the service. A route that answers several kinds of
// question has a name for each.

/** `route` as it stands below the API's base. */
export function deviceCallId(route: string, body: unknown): string {
  const [area = '', task = ''] = route.replace(/^\/(?:api\/v1\/)?ai\//, '').split(/[/?]/);
  const jobs = (body as { jobs?: unknown } | null)?.jobs;
  const job = task === 'suggestions' && Array.isArray(jobs) && jobs.length === 1 ? String(jobs[0]) : task;
  return job ? `${area}.${job}` : area;
}
