// Folders that are offered to a workspace, until one of its owners accepts or declines them. Offers are forgotten when
// the service ends.
import { randomUUID } from 'node:crypto';
import { isInside } from '#shared/files/drive-path.ts';
import { baseName } from '#shared/files/local-key.ts';
import { isInTrash } from '#shared/files/trash-wrapper.ts';
import type { DeliveryDestination, DeliveryWish, FolderDeliveryView } from '#shared/service/folder-delivery.ts';
import { mailRefusal } from '../accounts/addresses.ts';
import type { People, Person } from '../accounts/people.ts';
import { HOLDS_CLOSED_ANSWERS, readsAllAt } from '../datasets/dataset-book.ts';
import { isBlocked } from '../gates/workspace-doors.ts';
import { type PersonsCall, type Routes, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import type { Place } from '../workspaces/belongings.ts';
import { placeSince } from '../workspaces/renamed-items.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { isClosedTo } from './closed-places.ts';
import { isKeptFrom } from './private-folders.ts';
import { SAMPLE_DELIVERIES, SAMPLE_DELIVERY } from './sample-decisions.ts';
import { seeingAll } from './seen-store.ts';
import { carry, mayWrite, sourceAt } from './transfers.ts';

/**
 * One object per offer, held from sending until the service ends. `decide` changes only `view`,
 * its status and the paths of its folders; the rest stays as it was at the time of the offer.
 */
interface Delivery {
  view: FolderDeliveryView;
  isMove: boolean;
  /** Where the folders were when they were offered, and when that was. */
  sources: readonly Place[];
  /**
   * Milliseconds from `Date.now()`. `decide` hands them to `placeSince` to follow a folder that
   * was renamed after the offer.
   */
  since: number;
  sender: Person;
  to: Workspace;
}

/** Offers of one person that wait for an answer. */
const MOST_WAITING = 10;
/** Each is looked for before it is offered, and before it is taken. */
const MOST_ITEMS = 1000;

/**
 * The map in here is the only record of the offers, and the handlers share it. `send` adds to it
 * and `decide` changes what lies in it. Nothing is taken out, so a decided offer can still be
 * fetched with its last status.
 */
export function deliveryRoutes(world: World): Routes {
  const { workspaces, notices, people } = world;
  const deliveries = new Map(sampleDeliveries(workspaces, people).map((one) => [one.view.id, one]));

  /** Only the whole name or address finds a workspace: nobody can leaf through them. Whom its admins keep out finds none. */
  function lookUp(typed: string, person: Person): Response {
    // Typing " Ada’s Papers " looks for "ada's papers".
    const wanted = typed.trim().toLowerCase().replaceAll('’', "'");
    const found = workspaces.find(({ slug, name }) => [slug, name.toLowerCase()].includes(wanted));
    // Being kept out gives the same answer as a name that doesn't exist, so nobody learns from it
    // that the workspace is there.
    if (!found || isBlocked(found, person.email)) return refusal(404, 'Not Found');
    // With 'direct' the person can write there already, and `send` would answer 409. Only
    // 'request' leads to an offer.
    const match = mayWrite(person, found) ? 'direct' : 'request';
    const { slug, id: publicId, name } = found;
    return Response.json({ slug, publicId, name, match } satisfies DeliveryDestination);
  }

  async function send(wish: DeliveryWish, sender: Person): Promise<Response> {
    const to = workspaces.find(({ id }) => id === wish.destWorkspaceId);
    // Asked again, because the id comes with the request and needn't have come from `lookUp`.
    if (!to || isBlocked(to, sender.email)) return refusal(404, 'Not Found');
    const refused = mailRefusal(sender);
    if (refused) return refused;
    if (mayWrite(sender, to)) return refusal(409, 'You can put them there yourself');
    // Whatever isn't 'copy' counts as a move, a missing mode too.
    const isMove = wish.mode !== 'copy';
    const sources = await sourcesOf(wish.sourcePaths, sender, isMove);
    if (sources instanceof Response) return sources;
    // Counted over all receivers together, and only while pending: with ten waiting the eleventh
    // is refused, until one is accepted, declined or withdrawn. There is no `await` from here to
    // `deliveries.set`, so two requests at once can't both take the last place.
    const waiting = [...deliveries.values()].filter(
      (one) => one.sender.id === sender.id && one.view.status === 'pending',
    );
    if (waiting.length >= MOST_WAITING) return refusal(429, 'Too many deliveries are waiting');
    // In the order of `sources`, which `decide` relies on when it fills in the paths. The names
    // stay those of the offer, even if a folder is renamed later.
    const folders = sources.map(({ rel }) => ({ name: baseName(rel) }));
    const view = viewOf(sender, to, { id: randomUUID(), status: 'pending', folders });
    const delivery = { view, isMove, sources, since: Date.now(), sender, to };
    deliveries.set(view.id, delivery);
    for (const [id, role] of Object.entries(to.roles)) {
      if (role === 'OWNER') tell(id, 'folder_delivery', delivery, sender);
    }
    return Response.json(view, { status: 201 });
  }

  // Accepting and declining both look up the sources first. If the sender can't give them any
  // more, a pending offer becomes 'withdrawn' and the answer is 410, whichever of the two was
  // asked for.
  async function decide(delivery: Delivery, status: 'accepted' | 'declined', by: Person): Promise<Response> {
    const { view, isMove, sender, to, since } = delivery;
    // They may have another name by now, and others may have theirs.
    const paths = delivery.sources.map(({ workspace, rel }) =>
      workspace.store.keyOf(placeSince(workspace, rel, since)),
    );
    // It is the sender's right that counts here, not that of the owner who answers, and it may
    // have changed since the offer.
    const sources = await sourcesOf(paths, sender, isMove);
    const isRefused = sources instanceof Response;
    if (view.status === 'pending' && isRefused) view.status = 'withdrawn';
    // The status has to be read after the `await` above. When two owners answer at once, both may
    // get this far, but the second finds the status already changed.
    if (view.status !== 'pending' || isRefused) return refusal(410, 'This can no longer be decided');
    // Set before anything is carried, so that a second answer meanwhile gets 410. `waits` puts it
    // back if `carry` refuses or throws, and the offer can then be answered again.
    view.status = status;
    if (status === 'accepted') {
      const waits = () => (view.status = 'pending');
      const arrived = await carry(world, sources, to, { isMove }).catch((error) => {
        waits();
        throw error;
      });
      if (arrived instanceof Response) {
        waits();
        return arrived;
      }
      // The position is all that ties a path to its folder, so `carry` has to return the paths in
      // the order of the sources.
      for (const [place, path] of arrived.paths.entries()) view.folders[place]!.path = path;
    }
    tell(sender.id, `folder_delivery_${status}`, delivery, by);
    return Response.json(view);
  }

  /** A refusal unless the sender may give all of them at this moment, with the answers that go along when they move. */
  async function sourcesOf(sourcePaths: unknown, sender: Person, isMove: boolean): Promise<Place[] | Response> {
    const own = workspaces.filter((workspace) => mayWrite(sender, workspace));
    // The value comes straight from the request. Anything but a list becomes an empty one, which
    // is refused with 403 below. Repeated paths go before the limit is applied: 1001 paths with
    // one of them twice still pass.
    const paths = Array.isArray(sourcePaths) ? [...new Set(sourcePaths)] : [];
    if (paths.length > MOST_ITEMS) return refusal(400, `Send at most ${MOST_ITEMS} items at once.`);
    // Also when the receiver asks, who doesn't see them yet.
    const sources = await seeingAll(() => Promise.all(paths.map((path) => sourceAt(own, path))));
    // The test for null has to come first, since the others read from the source.
    const isTheirs = (source: Place | null): source is Place =>
      source !== null &&
      !isInTrash(source.rel) &&
      !isClosedTo(sender.id, source.workspace, source.rel) &&
      !isKeptFrom(sender.id, source.workspace, source.rel);
    // `every` is true for an empty list, hence the look at the length. One item that can't be
    // given refuses the whole offer.
    if (sources.length === 0 || !sources.every(isTheirs))
      return refusal(403, 'These folders are not yours to give');
    // A page that came alone would lie among the receiver's loose papers, and have those.
    const isFolder = async ({ workspace, rel }: Place) => (await workspace.store.stat(rel))?.type === 'folder';
    // Something that `stat` doesn't find counts as no folder either.
    const areFolders = await seeingAll(() => Promise.all(sources.map(isFolder)));
    if (areFolders.includes(false)) return refusal(400, 'Send the folder that it lies in.');
    // Of "Trip" and "Trip/media" only "Trip" is left, or the inner folder would be carried a
    // second time.
    const given = sources.filter(isOutermost);
    // A copy skips this question. A move takes the answers away with the folder, so the sender
    // must be able to read all of them.
    const mayLeave = await Promise.all(given.map((source) => !isMove || readsAllAt(sender.id, source)));
    return mayLeave.includes(false) ? refusal(403, HOLDS_CLOSED_ANSWERS) : given;
  }

  function tell(person: string, type: string, { view, to }: Delivery, by: Person): void {
    const page = view.folders.map(({ name }) => name).join(', ');
    const data = { actor: by.displayName, workspace: to.name, page };
    notices.tell(person, { type, workspaceId: to.id, resourceId: view.id, data });
  }

  /** For an owner of the workspace that it was offered to. */
  const receivers = (answer: (delivery: Delivery, call: PersonsCall) => unknown) =>
    signedIn((call) => {
      const delivery = deliveries.get(call.param('delivery'));
      // An unknown id and a person who isn't an owner get the same 404. The role is looked up with
      // each call, so it is the present one that counts.
      return delivery?.to.roles[call.person.id] === 'OWNER'
        ? answer(delivery, call)
        : refusal(404, 'Not Found');
    });

  return {
    'POST /folder-deliveries': signedIn(async ({ json, person }) =>
      send((await json()) as unknown as DeliveryWish, person),
    ),
    'GET /folder-deliveries/destination': signedIn(({ query, person }) => lookUp(query.get('q') ?? '', person)),
    'GET /folder-deliveries/:delivery': receivers(({ view }) => view),
    'POST /folder-deliveries/:delivery/accept': receivers((delivery, { person }) =>
      decide(delivery, 'accepted', person),
    ),
    'POST /folder-deliveries/:delivery/decline': receivers((delivery, { person }) =>
      decide(delivery, 'declined', person),
    ),
  };
}

/**
 * Slug and name are taken over at the time of the offer and don't follow a later change of the
 * workspace.
 */
function viewOf(
  { displayName }: Person,
  { slug, name }: Workspace,
  facts: Pick<FolderDeliveryView, 'id' | 'status' | 'folders'>,
): FolderDeliveryView {
  return { ...facts, sender: { name: displayName, avatarUrl: null }, workspace: { slug, name } };
}

function sampleDeliveries(workspaces: readonly Workspace[], people: People): Delivery[] {
  const { folder: name, ...about } = SAMPLE_DELIVERY;
  const sender = people.find('id', about.sender);
  const from = workspaces.find(({ kind, roles }) => kind === 'PERSONAL' && roles[about.sender] === 'OWNER');
  const to = workspaces.find(({ id }) => id === about.wish.destWorkspaceId);
  // Without the sender, their personal workspace or the receiving one there are no samples, and
  // the map starts empty.
  if (!sender || !from || !to) return [];
  const sources = [{ workspace: from, rel: name }];
  // All samples share this one list of sources and the moment at which the routes are made.
  const offer = { isMove: about.wish.mode !== 'copy', sources, since: Date.now(), sender, to };
  return SAMPLE_DELIVERIES.map(({ id, status }) => {
    // An accepted offer carries the path that `decide` would have filled in, here at the top of
    // the receiving workspace.
    const folder = status === 'accepted' ? { name, path: to.store.keyOf(name) } : { name };
    return { view: viewOf(sender, to, { id, status, folders: [folder] }), ...offer };
  });
}

/** What lies in another of the items goes along with it. */
function isOutermost({ workspace, rel }: Place, at: number, all: readonly Place[]): boolean {
  // If the same place comes up at 0 and 2, the one at 2 finds an earlier twin and goes, while the
  // one at 0 stays. Without comparing positions both would go.
  return !all.some(
    (other, place) =>
      other.workspace === workspace && isInside(rel, other.rel) && (rel !== other.rel || place < at),
  );
}
