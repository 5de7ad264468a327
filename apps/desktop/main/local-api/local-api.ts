// Answers the app's requests to the service's routes from the workspace folder on this computer, with the service's
// paths, bodies and status codes: the same app runs on both.

import type { CommentPerson } from '#shared/comments/comment-record.ts';
import { isLocalPath, LOCAL_WORKSPACE_ID } from '#shared/files/local-key.ts';
import type { LocalIdentity } from '#shared/shell/local-identity.ts';
import { LocalComments, type LocalCommentsOptions } from '../comments/local-comments.ts';
import { datasetRoutes } from '../data/answer-routes.ts';
import { markAnswered } from '../data/answered-pages.ts';
import { separateCopiedForms } from '../data/copied-forms.ts';
import { LocalDatasets } from '../data/local-datasets.ts';
import { fromKitRoutes } from '../design-kits/kit-routes.ts';
import { signatureRoutes } from '../documents/local-signatures.ts';
import { codeOf } from '../files/atomic-write.ts';
import { ShareRecords } from '../private-share/records.ts';
import { followedReferences } from '../workspace/followed-references.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import type { WriteFence } from '../workspace/write-fence.ts';
import { frameRefusal, type LocalApiAnswer, type LocalApiRequest, notFound } from './answers.ts';
import { type ApiCall, answerFrom, decoded, type RouteTable, readCall } from './api-call.ts';
import { frameAccess } from './frame-access.ts';
import { localIdOf } from './local-id.ts';
import { Listing } from './reading/listing.ts';
import { type PageContext, pageContexts } from './reading/page-context.ts';
import { messageOf, ourFault, refusalOf } from './refusal.ts';
import { absentRoutes } from './routes/absent.ts';
import { accountRoutes, type CloudReads, personOf } from './routes/account.ts';
import { commentRoute } from './routes/comments.ts';
import { documentRoutes } from './routes/documents.ts';
import { driveRoutes } from './routes/drive.ts';
import { fileRoutes } from './routes/files.ts';
import { answerFolderExport } from './routes/folder-export.ts';
import { mediaRoutes } from './routes/media.ts';
import { type PaintRecipe, pictureRoutes } from './routes/pictures.ts';
import { placeRoutes } from './routes/places.ts';
import { preferenceRoutes } from './routes/preferences.ts';
import { searchRoutes } from './routes/search.ts';
import { sheetRoutes } from './routes/sheets.ts';
import { cloudKitSeed, templateRoute } from './routes/starters.ts';
import { staticFileRoutes, type WebBuildFiles } from './routes/static-files.ts';
import { type DrawThumbnail, thumbnailRoutes } from './routes/thumbnails.ts';
import { uploadRoutes } from './routes/uploads.ts';
import { versionRoutes } from './routes/versions.ts';

export interface LocalApiDependencies {
  store: LocalStore;
  /** Asked at every use, so a new sign-in counts at once. */
  identity: () => LocalIdentity;
  log?: (line: string) => void;
  cloud?: CloudReads;
  /** The page runtime's browser build. */
  preloadPath: string;
  /** The folder of runtimes and styles that pages link. */
  staticRoot: string;
  /** The folder of templates; the program's own unless told otherwise. */
  templatesRoot?: string;
  comments?: LocalComments;
  datasets?: LocalDatasets;
  /** What the writer of a page is told of the workspace's tables. */
  tables?: PageContext['datasets'];
  commentSigner?: LocalCommentsOptions['signer'];
  commentVerify?: LocalCommentsOptions['verify'];
  drawThumbnail?: DrawThumbnail;
  paintRecipe?: PaintRecipe;
  /** Other services of the workspace, asked in this order. Each leaves what isn't its own with null. */
  services?: ServiceRoute[];
  /** The fence of an AI edit that is about to save this page; `jobId` is the one that the save names. */
  saveFence?: (rel: string, jobId?: unknown) => WriteFence | null;
}

export type ServiceRoute = (call: ApiCall) => Promise<LocalApiAnswer | null>;

export class LocalApi {
  readonly store: LocalStore;
  readonly comments: LocalComments;
  readonly listing: Listing;
  /** Set when the local view runs a downloaded web build. */
  build: WebBuildFiles | null = null;
  readonly #routes: RouteTable;
  readonly #services: ServiceRoute[];
  readonly #absent: (call: ApiCall) => LocalApiAnswer;
  readonly #contextOf: (pagePath: string) => PageContext;
  readonly #log: (line: string) => void;

  constructor(dependencies: LocalApiDependencies) {
    const { store, identity, cloud, log = () => {}, drawThumbnail } = dependencies;
    const build = (): WebBuildFiles | null => this.build;
    const user = () => personOf(identity());
    const comments =
      dependencies.comments ??
      new LocalComments({
        store,
        viewer: () => viewerOf(identity()),
        signer: dependencies.commentSigner,
        verify: dependencies.commentVerify,
      });
    const datasets = dependencies.datasets ?? new LocalDatasets(store);
    const listing = new Listing(store, {
      hasPagePictures: Boolean(drawThumbnail),
      addFacts: (nodes) => markAnswered(store, datasets, nodes),
    });

    store.belongings.add(comments.belonging, datasets.belonging, new ShareRecords(store).belonging);
    store.belongings.add(followedReferences(store));
    this.store = store;
    this.comments = comments;
    this.listing = listing;
    this.#log = log;
    this.#absent = absentRoutes(log);
    this.#contextOf = pageContexts(store, { datasets: dependencies.tables });
    const copied = (rel: string, from?: null) =>
      separateCopiedForms(store, datasets, rel, from).catch((error) =>
        log(`[local-api] forms of a copy not told apart: ${codeOf(error) ?? 'failed'}`),
      );
    this.#routes = {
      ...fileRoutes({
        store,
        listing,
        saveFence: dependencies.saveFence,
        copied,
      }),
      ...driveRoutes(LOCAL_WORKSPACE_ID, store, listing),
      ...mediaRoutes(store),
      ...uploadRoutes(store, (rel) => copied(rel, null)),
      ...placeRoutes(store),
      ...searchRoutes(store),
      ...datasetRoutes(store, datasets, { workspaceId: LOCAL_WORKSPACE_ID, pageIdOf: localIdOf }),
      ...versionRoutes(store),
      ...accountRoutes(identity, cloud ?? null),
      ...staticFileRoutes({ ...dependencies, build }),
      ...(dependencies.paintRecipe ? pictureRoutes(store, dependencies.paintRecipe) : {}),
      ...sheetRoutes(store, log),
      ...documentRoutes(store, log),
      ...fromKitRoutes(store, cloudKitSeed(dependencies)),
      ...preferenceRoutes(store),
      ...signatureRoutes(store, () => user().displayName ?? ''),
      ...(drawThumbnail
        ? thumbnailRoutes(store, listing, drawThumbnail, (request) => this.handle(request))
        : {}),
    };
    this.#services = [
      commentRoute({ store, comments, user }),
      templateRoute({ ...dependencies, build }),
      (call) => answerFolderExport(store, call),
      ...(dependencies.services ?? []),
    ];
  }

  /** Never throws: every failure is an answer. */
  async handle(request: LocalApiRequest): Promise<LocalApiAnswer> {
    const call = readCall(request);
    try {
      if (call.method === 'HEAD') return withoutBody(await this.#answer({ ...call, method: 'GET' }));
      return await this.#answer(call);
    } catch (error) {
      return this.#refusal(call, error);
    }
  }

  /** A reader of the workspace for a page of it; null for pages and requests from elsewhere. */
  contextProvider(pagePath: string, { local }: { local: boolean }): PageContext | null {
    return local && isLocalPath(pagePath) ? this.#contextOf(pagePath) : null;
  }

  async #answer(call: ApiCall): Promise<LocalApiAnswer> {
    if (!call.fromDevice && isDeviceStep(call)) return notFound();
    if (call.frame) {
      const access = await frameAccess(this.store, call.frame, call);
      if (access === 'refused') return frameRefusal();
      if (access === 'absent') return this.#absent(call);
    }
    const answer = await answerFrom(this.#routes, call);
    if (answer) return answer;
    for (const service of this.#services) {
      const served = await service(call);
      if (served) return served;
    }
    return this.#absent(call);
  }

  #refusal({ method, path }: ApiCall, error: unknown): LocalApiAnswer {
    const refusal = refusalOf(error, method);
    if (refusal) return refusal;
    const why = (codeOf(error) ?? messageOf(error)).slice(0, 120);
    this.#log(`[local-api] ${method} ${path.split('/')[1]} failed: ${why}`);
    return ourFault();
  }
}

async function withoutBody(answer: LocalApiAnswer): Promise<LocalApiAnswer> {
  if (answer.body instanceof ReadableStream) await answer.body.cancel();
  return { ...answer, body: null };
}

/** The steps by which the main process's own AI works. They trust their caller, so no window may take them. */
function isDeviceStep({ path }: ApiCall): boolean {
  return /^\/(?:chat|ai\/page-edit-inline|ai\/element-create)\/+device(?:\/|$)/i.test(decoded(path));
}

function viewerOf(identity: LocalIdentity): CommentPerson {
  const { id, displayName, email } = personOf(identity);
  return { id, name: displayName || email?.split('@')[0] || 'Me' };
}
