// The one door to a workspace folder.
export interface LocalStoreOptions {
  root: string;
}

export class LocalStore {
  readonly root: string;

  constructor(options: LocalStoreOptions) {
    this.root = options.root;
  }
}
