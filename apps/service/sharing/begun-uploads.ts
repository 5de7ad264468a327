// The later steps of an upload name no place: they go where its first step went, with the right that the person has there by then.
import type { LocalApiAnswer } from '../../desktop/main/local-api/answers.ts';
import type { ApiCall } from '../../desktop/main/local-api/api-call.ts';
import type { Person } from '../accounts/people.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { type Reach, roleAt } from './shared-folders.ts';

interface BegunUpload {
  person: string;
  workspace: Workspace;
  /** The folder that it goes to, below the workspace: it may get another name or place meanwhile. */
  folder: () => string;
}

export class BegunUploads {
  readonly #begun = new Map<string, BegunUpload>();

  /** To be told of every answer. */
  note({ method, path, json }: ApiCall, answer: LocalApiAnswer, { id }: Person, workspace: Workspace): void {
    if (`${method} ${path}` !== 'POST /uploads/init' || answer.status !== 200) return;
    const { store } = workspace;
    const folder = store.following(store.relOf(json().destPath));
    this.#begun.set(JSON.parse(String(answer.body)).uploadId, { person: id, workspace, folder });
  }

  /** Where a later step goes; undefined for other requests, and for somebody else's upload. */
  reachOf({ path }: ApiCall, { id }: Person): Reach | undefined {
    const begun = this.#begun.get(/^\/uploads\/(\w+)/.exec(path)?.[1] ?? '');
    if (begun?.person !== id) return undefined;
    const { workspace, folder } = begun;
    const role = roleAt(workspace, workspace.store.keyOf(folder()), { id });
    return role && { workspace, role };
  }
}
