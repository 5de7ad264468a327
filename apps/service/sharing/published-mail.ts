// Sends people the address of something that is on the web.
import { leafOf } from '#shared/files/drive-path.ts';
import type { PublishedMailRoutes } from '#shared/service/publishing.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { isAddress, mailRefusal } from '../accounts/addresses.ts';
import { folderIn, placeOf, statusOf } from '../publishing/publishing-area.ts';
import { members, type RoutesFor, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';

/**
 * Mails the public address of a folder or of one page in it to a list of people. The address is
 * looked up on the server from the folder and the optional `file`; the caller supplies only
 * recipients and a title.
 */
export function publishedMailRoutes({ outbox }: World): RoutesFor<PublishedMailRoutes> {
  return {
    'POST /workspaces/:workspace/folders/:folder/publish/share': members('EDITOR', async (call) => {
      const { emails, siteName, file } = await call.json();
      const folder = folderIn(call);
      // A page may be on the web without the rest of its folder.
      const places = [folder, placeOf(call, folder, file)].filter((rel) => rel !== null);
      // `Promise.all` keeps the order of `places`, so when both are published the folder's address
      // wins over the page's.
      const url = (await Promise.all(places.map((rel) => statusOf(call, rel)))).find((one) => one.url)?.url;
      if (!url) return refusal(409, 'It is not published any more.');
      // Repeated addresses get one mail, and anything but an array counts as no recipients.
      const wanted = new Set((Array.isArray(emails) ? emails : []).map(String).filter(isAddress));
      // The whole number is checked before the first mail leaves, so a refusal sends none.
      const refused = mailRefusal(call.person, wanted.size);
      if (refused) return refused;
      const name = oneLine(String(siteName || leafOf(call.param('folder')))).slice(0, 200);
      for (const email of wanted) {
        outbox.send(email, `${call.person.displayName} would like to show you “${name}”.\n${url}`);
      }
      return { sent: wanted.size };
    }),
  };
}
