// Folders that are offered to a workspace, until one of its owners accepts or declines them. Offers are forgotten when
// the service ends.
import { randomUUID } from 'node:crypto';
import { baseName } from '#shared/files/local-key.ts';
import type { DeliveryDestination, DeliveryWish, FolderDeliveryView } from '#shared/service/folder-delivery.ts';
import type { Person } from '../accounts/people.ts';
import { refusal } from '../accounts/refusal.ts';
import type { Notices } from './notices.ts';
import type { Workspace } from './sample-workspaces.ts';
import { type Carrier, carry, mayWrite, type Source, sourceAt } from './transfers.ts';

/**
 * `decide` changes `view` in place, so whoever reads the delivery later sees its new status. The
 * wish is kept because its folders are looked up afresh when an owner decides.
 */
interface Delivery {
  view: FolderDeliveryView;
  wish: DeliveryWish;
  sender: Person;
  to: Workspace;
}

/** Offers of one person that wait for an answer. */
const MOST_WAITING = 10;

/** Null for a route that is about something else. */
export function deliveryRoutes(carrier: Carrier, notices: Notices) {
  const { workspaces } = carrier;
  const deliveries = new Map<string, Delivery>();

  /** Only the whole name or address finds a workspace: nobody can leaf through them. */
  function lookUp(typed: string, person: Person): Response {
    // " Ada’s Files " is looked up as "ada's files": outer spaces, capitals and the curly
    // apostrophe make no difference.
    const wanted = typed.trim().toLowerCase().replaceAll('’', "'");
    const found = workspaces.find(({ slug, name }) => [slug, name.toLowerCase()].includes(wanted));
    if (!found) return refusal(404, 'Not Found');
    const match = mayWrite(person, found) ? 'direct' : 'request';
    const { slug, id: publicId, name } = found;
    return Response.json({ slug, publicId, name, match } satisfies DeliveryDestination);
  }

  async function send(wish: DeliveryWish, sender: Person): Promise<Response> {
    const to = workspaces.find(({ id }) => id === wish.destWorkspaceId);
    if (!to) return refusal(404, 'Not Found');
    // An offer is only for those who can't write there. Everybody else is sent to the direct way,
    // as `lookUp` already told them with `direct`.
    if (mayWrite(sender, to)) return refusal(409, 'You can put them there yourself');
    const sources = await sourcesOf(wish, sender);
    if (!sources) return refusal(403, 'These folders are not yours to give');
    // Only offers still pending count towards the limit. Answered ones stay in the map, where they
    // can still be read, but they leave room for new ones.
    const waiting = [...deliveries.values()].filter(
      (one) => one.sender.id === sender.id && one.view.status === 'pending',
    );
    if (waiting.length >= MOST_WAITING) return refusal(429, 'Too many deliveries are waiting');
    // The names are those at the time of the offer, in the order of the sources. `decide` relies
    // on that order.
    const view: FolderDeliveryView = {
      id: randomUUID(),
      status: 'pending',
      sender: { name: sender.displayName, avatarUrl: null },
      workspace: { slug: to.slug, name: to.name },
      folders: sources.map(({ rel }) => ({ name: baseName(rel) })),
    };
    const delivery = { view, wish, sender, to };
    deliveries.set(view.id, delivery);
    // Other members hear nothing of it, since only an owner can read or decide a delivery.
    for (const [id, role] of Object.entries(to.roles)) {
      if (role === 'OWNER') tell(id, 'folder_delivery', delivery, sender);
    }
    return Response.json(view, { status: 201 });
  }

  async function decide(delivery: Delivery, status: 'accepted' | 'declined', by: Person): Promise<Response> {
    const { view, wish, sender, to } = delivery;
    // The folders may have gone, or the sender may have lost the right to give them, since the
    // offer was made. This has to come before the status is looked at: from there until the new
    // status is set nothing is awaited, so of two answers at the same moment only the first counts
    // and the other gets 410.
    const sources = await sourcesOf(wish, sender);
    if (view.status === 'pending' && !sources) view.status = 'withdrawn';
    if (view.status !== 'pending' || !sources) return refusal(410, 'This can no longer be decided');
    view.status = status;
    // Both lists come from the same wish in the same order, so the number of a source is also the
    // number of its folder in the view. Declining goes through an empty list and carries nothing.
    for (const [place, source] of status === 'accepted' ? sources.entries() : []) {
      view.folders[place]!.path = await carry(carrier, source, to, '', wish.mode !== 'copy');
    }
    tell(sender.id, `folder_delivery_${status}`, delivery, by);
    return Response.json(view);
  }

  /** Null unless the sender may give all of them at this moment. */
  async function sourcesOf({ sourcePaths }: DeliveryWish, sender: Person): Promise<Source[] | null> {
    // The wish comes straight from a request, so anything but a list counts as no paths. A path
    // named twice is taken once, or its folder would be carried twice.
    const own = workspaces.filter((workspace) => mayWrite(sender, workspace));
    const paths = Array.isArray(sourcePaths) ? [...new Set(sourcePaths)] : [];
    const sources = await Promise.all(paths.map((path) => sourceAt(own, path)));
    // `every` is true of an empty list, so the length is checked too: a wish without folders is
    // refused. One folder that isn't found spoils the whole offer.
    return sources.length > 0 && sources.every((source) => source !== null) ? sources : null;
  }

  function tell(person: string, type: string, { view, to }: Delivery, by: Person): void {
    const page = view.folders.map(({ name }) => name).join(', ');
    const data = { actor: by.displayName, workspace: to.name, page };
    notices.tell(person, { type, workspaceId: to.id, resourceId: view.id, data });
  }

  return async (route: string, request: Request, person: Person): Promise<Response | null> => {
    if (route === 'POST /folder-deliveries') return send((await request.json()) as DeliveryWish, person);
    // This has to stand before the pattern below, which would take "destination" for the id of a
    // delivery and answer 404.
    if (route === 'GET /folder-deliveries/destination') {
      return lookUp(new URL(request.url).searchParams.get('q') ?? '', person);
    }
    // A GET fills only `read`; a POST fills `decided` and `decision`.
    const [, read, decided, decision] =
      /^(?:GET \/folder-deliveries\/([\w-]+)|POST \/folder-deliveries\/([\w-]+)\/(accept|decline))$/.exec(
        route,
      ) ?? [];
    const id = read ?? decided;
    if (!id) return null;
    const delivery = deliveries.get(id);
    // An unknown id gives no role either, so it gets the same answer as somebody else's delivery,
    // and nobody learns which ids exist.
    if (delivery?.to.roles[person.id] !== 'OWNER') return refusal(404, 'Not Found');
    if (read) return Response.json(delivery.view);
    return decide(delivery, decision === 'accept' ? 'accepted' : 'declined', person);
  };
}
