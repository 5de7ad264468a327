// A refused request, as the service words it.

/** `error` is the reason as a word, where a screen tells reasons apart. */
export function refusal(status: number, message: string, error?: string): Response {
  return Response.json({ statusCode: status, message, ...(error && { error }) }, { status });
}
