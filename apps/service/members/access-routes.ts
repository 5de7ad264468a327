// The ways into a workspace that need no personal invitation, and who is kept out.
import type { AccessRoutes, WorkspaceAccess } from '#shared/service/workspace-admin.ts';
import { isAddress, mailRefusal } from '../accounts/addresses.ts';
import { addJoinCode, doorsOf, newCode, type WorkspaceDoors } from '../gates/workspace-doors.ts';
import type { RoutesFor, World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { invite } from './member-routes.ts';
import { amongOthers, givenRole, NOT_YOURS_TO_GIVE, running } from './running.ts';

/**
 * Has no `i` flag, so the text must be in lower case already. It wants at least one dot and no
 * hyphen at either end of a part: "mail.example.com" passes, "example" and "-a.com" don't.
 */
const DOMAIN = /^(?:[a-z\d](?:[a-z\d-]*[a-z\d])?\.)+[a-z]{2,}$/;
const MOST_CODES = 20;
const MOST_DOMAINS = 100;
const MOST_INVITED = 500;
const TEXT_MAX = 1000;
/** Everybody who follows a link is sent it. */
const PICTURE_MAX = 4_000_000;
const PICTURE_TYPE = /^image\/(?:webp|jpeg|png)$/;

/**
 * The handlers change the object from `doorsOf` in place. Where a body is read, they call
 * `doorsOf` after the `await`: another request may keep the doors meanwhile, and a change to an
 * object taken earlier could be lost.
 */
export function waysInRoutes(world: World): RoutesFor<AccessRoutes> {
  return {
    'GET /workspaces/:workspace/access': running('ADMIN', ({ workspace, request }) =>
      accessOf(doorsOf(workspace), new URL(request.url).origin),
    ),
    'PATCH /workspaces/:workspace/allowed-domains': running('ADMIN', async ({ workspace, json }) => {
      const { domains } = await json();
      // Anything but a list counts as an empty one, which clears the allowed domains.
      const wanted = Array.isArray(domains) ? domains.map((domain) => String(domain).trim().toLowerCase()) : [];
      const wrong = wanted.find((domain) => domain.length > 253 || !DOMAIN.test(domain));
      // Compared with undefined because an empty entry is wrong too, and `find` then returns '',
      // which a plain truth test would let through.
      if (wrong !== undefined) return refusal(400, `“${wrong}” is no email domain, such as example.com.`);
      // Counted before duplicates are dropped, so 101 times the same domain is refused.
      if (wanted.length > MOST_DOMAINS) return refusal(400, `Name at most ${MOST_DOMAINS} domains.`);
      const allowedDomains = [...new Set(wanted)];
      Object.assign(doorsOf(workspace), { allowedDomains });
      return { allowedDomains };
    }),
    'PATCH /workspaces/:workspace/domain-join': running('ADMIN', async ({ workspace, json }) => {
      const { enabled } = await json();
      doorsOf(workspace).domainJoinEnabled = enabled === true;
      return { success: true };
    }),
    'POST /workspaces/:workspace/join-link/enable': running('ADMIN', ({ workspace, request }) => {
      const doors = doorsOf(workspace);
      // An existing code stays, so enabling twice doesn't break links that were already passed on.
      doors.linkCode ??= newCode(10);
      const { origin } = new URL(request.url);
      const { joinUrl } = accessOf(doors, origin);
      const joinUrlDirect = `${origin}/join-link/${doors.linkCode}`;
      return { joinCode: doors.linkCode, joinUrl: joinUrl!, joinUrlDirect };
    }),
    'PATCH /workspaces/:workspace/join-link': running('ADMIN', async ({ workspace, json }) => {
      const { autoAccept } = await json();
      doorsOf(workspace).linkAutoAccept = autoAccept === true;
      return { success: true };
    }),
    'PATCH /workspaces/:workspace/join-confirmation': running('ADMIN', async ({ workspace, json }) => {
      const { message, linkUrl, linkLabel } = await json();
      const link = String(linkUrl ?? '').trim();
      // An empty link is allowed and removes the old one. `URL.parse` gives null for
      // "example.com", which is refused like any scheme other than http and https.
      if (link && !/^https?:$/.test(URL.parse(link)?.protocol ?? '')) {
        return refusal(400, 'The link needs a whole address that begins with https://');
      }
      const [text, label] = [message, linkLabel].map((each) => String(each ?? '').slice(0, TEXT_MAX));
      // Merged into what is there, so the `imageUrl` that the next route sets is kept.
      Object.assign(doorsOf(workspace).confirmation, { message: text, linkUrl: link, linkLabel: label });
      return { success: true };
    }),
    'POST /workspaces/:workspace/join-confirmation/image': running('ADMIN', async ({ workspace, json }) => {
      const { content, contentType } = await json();
      // Both parts go into a data address as they are, so the pattern lets no quote, comma or
      // space through, and no empty text. The limit counts base64 characters: 4,000,000 of them
      // are about 3 MB of picture.
      const isPicture = typeof content === 'string' && /^[\w+/=]+$/.test(content);
      if (!PICTURE_TYPE.test(String(contentType)) || !isPicture || content.length > PICTURE_MAX) {
        return refusal(400, 'This picture can’t be used.');
      }
      doorsOf(workspace).confirmation.imageUrl = `data:${contentType};base64,${content}`;
      return { success: true };
    }),
    'POST /workspaces/:workspace/invite-link': running('ADMIN', async (call) => {
      const { role, count, label, maxUses, autoAccept } = await call.json();
      const given = givenRole(call, role);
      if (!given) return refusal(403, NOT_YOURS_TO_GIVE);
      // Brings any input into 1 to 20: "abc" and 0 give 1, -3 gives 1, 2.7 gives 2, and 50 gives
      // 20.
      const most = Math.min(MOST_CODES, Math.max(1, Math.trunc(Number(count)) || 1));
      // Here a missing `autoAccept` means yes, while the join link above takes nothing but `true`
      // for a yes.
      const wish = {
        role: given,
        label: String(label ?? '').slice(0, 80),
        maxUses: Number(maxUses) > 0 ? Math.trunc(Number(maxUses)) : null,
        autoAccept: autoAccept !== false,
      };
      return Array.from({ length: most }, () => addJoinCode(call.workspace, wish));
    }),
    'DELETE /workspaces/:workspace/invite-link/:code': running('ADMIN', ({ workspace, param }) => {
      const code = doorsOf(workspace).codes.find(({ id }) => id === param('code'));
      if (!code) return refusal(404, 'There is no such code.');
      // The code is marked, not removed, so `accessOf` goes on listing it, and revoking it again
      // succeeds.
      code.status = 'revoked';
      return { success: true };
    }),
    'POST /workspaces/:workspace/bulk-invite': running('ADMIN', async (call) => {
      const { emails, role } = await call.json();
      const refused = mailRefusal(call.person);
      if (refused) return refused;
      const given = givenRole(call, role);
      if (!given) return refusal(403, NOT_YOURS_TO_GIVE);
      const all = (Array.isArray(emails) ? emails : []).map(String);
      if (all.length > MOST_INVITED) return refusal(400, `Invite at most ${MOST_INVITED} people at once.`);
      // The filter does the inviting as it goes: null from `invite` means that it worked, anything
      // else puts the address among the skipped. Of five addresses with two refused, `invited` is
      // 3 and `total` 5. One refusal doesn't stop the rest.
      const skipped = all.filter((email) => invite(world, call, email, given) !== null);
      return { invited: all.length - skipped.length, total: all.length, skipped };
    }),
    'POST /workspaces/:workspace/blocks': amongOthers('ADMIN', async ({ workspace, person, json }) => {
      // Trimmed and in lower case before it is compared and stored, so another spelling makes no
      // second entry.
      const email = String((await json()).email ?? '')
        .trim()
        .toLowerCase();
      if (!isAddress(email)) return refusal(400, 'Type a whole email address.');
      if (email === person.email) return refusal(400, 'This is your own address.');
      const { blocked } = doorsOf(workspace);
      if (!blocked.includes(email)) blocked.push(email);
      return { success: true };
    }),
    'DELETE /workspaces/:workspace/blocks/:email': amongOthers('ADMIN', ({ workspace, param }) => {
      const doors = doorsOf(workspace);
      // Compares exactly with the stored form, which is in lower case. An address that isn't
      // blocked changes nothing and still succeeds.
      doors.blocked = doors.blocked.filter((email) => email !== param('email'));
      return { success: true };
    }),
  };
}

/**
 * Without a `linkCode`, `joinUrl` is just as empty as the code. The enable route sets the code
 * first, and can therefore rely on an address.
 */
function accessOf(doors: WorkspaceDoors, origin: string): WorkspaceAccess {
  const { allowedDomains, domainJoinEnabled, linkCode, confirmation, codes, blocked } = doors;
  return {
    allowedDomains,
    domainJoinEnabled,
    confirmation,
    codes,
    joinCode: linkCode,
    joinUrl: linkCode && `${origin}/join/${linkCode}`,
    joinCodeAutoAccept: doors.linkAutoAccept,
    blocks: blocked.map((blockedEmail) => ({ blockedEmail })),
  };
}
