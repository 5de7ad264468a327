// Answers the app's requests to the service's routes from the workspace folder on this computer.
import { LocalPathError } from '#shared/files/local-key.ts';
import type { LocalIdentity } from '#shared/shell/local-identity.ts';
import { codeOf } from '../files/atomic-write.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { RevisionConflict } from '../workspace/write-fence.ts';
import {
  errorAnswer,
  frameRefusal,
  json,
  type LocalApiAnswer,
  type LocalApiRequest,
  LocalHttpError,
  notFound,
} from './answers.ts';
import { type ApiCall, answerFrom, type RouteTable, readCall } from './api-call.ts';
import { frameAccess } from './frame-access.ts';
import { Listing } from './reading/listing.ts';
import { absentRoutes } from './routes/absent.ts';
import { accountRoutes, type CloudReads, LOCAL_WORKSPACE_ID } from './routes/account.ts';
import { driveRoutes } from './routes/drive.ts';
import { fileRoutes } from './routes/files.ts';
import { mediaRoutes } from './routes/media.ts';
import { staticFileRoutes, type WebBuildFiles } from './routes/static-files.ts';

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
}

export class LocalApi {
  readonly store: LocalStore;
  readonly listing: Listing;
  /** Set when the local view runs a downloaded web build. */
  build: WebBuildFiles | null = null;
  readonly #routes: RouteTable;
  readonly #absent: (call: ApiCall) => LocalApiAnswer;
  readonly #log: (line: string) => void;

  constructor({ store, identity, log = () => {}, cloud, preloadPath, staticRoot }: LocalApiDependencies) {
    this.store = store;
    this.#log = log;
    this.listing = new Listing(store, { hasPagePictures: false });
    this.#absent = absentRoutes(log);
    this.#routes = {
      ...fileRoutes({ store, listing: this.listing }),
      ...driveRoutes(LOCAL_WORKSPACE_ID, store, this.listing),
      ...mediaRoutes(store),
      ...accountRoutes(identity, cloud ?? null),
      ...staticFileRoutes({ build: () => this.build, preloadPath, staticRoot }),
    };
  }

  /** Never throws: every failure is an answer. */
  async handle(request: LocalApiRequest): Promise<LocalApiAnswer> {
    const call = readCall(request);
    try {
      const answer = await this.#answer(call);
      return answer;
    } catch (error) {
      return this.#refusal(call, error);
    }
  }

  async #answer(call: ApiCall): Promise<LocalApiAnswer> {
    if (call.frame) {
      const access = await frameAccess(this.store, call.frame, call);
      if (access === 'refused') return frameRefusal();
      if (access === 'absent') return this.#absent(call);
    }
    return (await answerFrom(this.#routes, call)) ?? this.#absent(call);
  }

  #refusal(call: ApiCall, error: unknown): LocalApiAnswer {
    if (error instanceof LocalHttpError) return errorAnswer(error.status, error.message, error.more);
    if (error instanceof LocalPathError)
      return errorAnswer(error.code === 'outside' ? 403 : 400, error.message);
    if (error instanceof RevisionConflict) return errorAnswer(409, error.message, { revision: error.revision });
    if (codeOf(error) === 'ENOENT') return notFound();
    const message = error instanceof Error ? error.message : String(error);
    this.#log(
      `[local-api] ${call.method} ${call.path.split('/')[1]} failed: ${(codeOf(error) ?? message).slice(0, 120)}`,
    );
    return json(500, { statusCode: 500, message: 'Something went wrong on this computer' });
  }
}
