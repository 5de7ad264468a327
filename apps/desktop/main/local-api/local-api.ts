// Answers the app's requests to the service's routes from the workspace folder on this computer.
import type { LocalIdentity } from '#shared/shell/local-identity.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { errorAnswer, type LocalApiAnswer, type LocalApiRequest } from './answers.ts';

export interface LocalApiDependencies {
  store: LocalStore;
  /** Asked at every use, so a new sign-in counts at once. */
  identity: () => LocalIdentity;
  log?: (line: string) => void;
}

export class LocalApi {
  readonly store: LocalStore;

  constructor(dependencies: LocalApiDependencies) {
    this.store = dependencies.store;
  }

  /** Never throws: every failure is an answer. */
  async handle(_request: LocalApiRequest): Promise<LocalApiAnswer> {
    return errorAnswer(404, 'Not Found');
  }
}
