// The service can admit people by invitation only, so that the gate for it can be tried. Who has typed the code is known
// by a cookie.

const INVITED = 'lx_invited=1';

/** Null for a route that is about something else. Without a code everybody may enter. */
export function invitationRoutes(code: string | undefined) {
  return async (route: string, request: Request): Promise<Response | null> => {
    if (route === 'GET /invitations/status') {
      const verified = (request.headers.get('cookie') ?? '').includes(INVITED);
      return Response.json({ enabled: code !== undefined, verified });
    }
    if (route !== 'POST /invitations/redeem') return null;
    const { code: given } = (await request.json().catch(() => ({}))) as { code?: unknown };
    if (given !== code) {
      return Response.json({ statusCode: 400, code: 'INVALID_CODE', message: 'Unknown code' }, { status: 400 });
    }
    const headers = { 'Set-Cookie': `${INVITED}; Path=/; SameSite=Lax; HttpOnly` };
    return Response.json({ success: true }, { headers });
  };
}
