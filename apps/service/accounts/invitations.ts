// The service can admit people by invitation only, so that the gate for it can be tried. Who has typed the code is known
// by a cookie.
import { everybody, type Routes } from '../serving/area.ts';

const INVITED = 'lx_invited=1';

/** Without a code everybody may enter. */
export function invitationRoutes(code: string | undefined): Routes {
  return {
    'GET /invitations/status': everybody(({ request }) => {
      return { enabled: code !== undefined, verified: isInvited(request) };
    }),
    'POST /invitations/redeem': everybody(async ({ json }) => {
      if ((await json()).code !== code) {
        return Response.json(
          { statusCode: 400, code: 'INVALID_CODE', message: 'Unknown code' },
          { status: 400 },
        );
      }
      const headers = { 'Set-Cookie': `${INVITED}; Path=/; SameSite=Lax; HttpOnly` };
      return Response.json({ success: true }, { headers });
    }),
  };
}

export function isInvited(request: Request): boolean {
  return (request.headers.get('cookie') ?? '').includes(INVITED);
}
