// Who keeps their AI on this computer. When the file can't be read, everybody does until they choose again: rather no answer
// than one that should have stayed here.
import { readFileSync } from 'node:fs';
import { mkdir, rename, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';

/**
 * Characters of an error message that go into the log.
 */
const MOST_REASON = 120;

export class PrivateAiStore {
  readonly #path: string;
  /**
   * Undefined until the first read. After that the file isn't read again, and only `set` changes
   * the answer.
   */
  #accounts: Set<string> | 'unreadable' | undefined;

  constructor(path: string) {
    this.#path = path;
  }

  /**
   * Has three answers. Callers compare with `false`, so that 'unreadable' counts as private.
   */
  read(accountId: string): boolean | 'unreadable' {
    const accounts = this.#read();
    return accounts === 'unreadable' ? accounts : accounts.has(accountId);
  }

  anyOn(): boolean | 'unreadable' {
    const accounts = this.#read();
    return accounts === 'unreadable' ? accounts : accounts.size > 0;
  }

  /**
   * Memory changes only after the file has, so a failed write throws and leaves the old answer
   * standing. After an unreadable file the set starts empty: the first choice, even "off", makes
   * the store readable again, and everybody else then counts as off.
   */
  async set(accountId: string, isOn: boolean): Promise<void> {
    const before = this.#read();
    const accounts = new Set(before === 'unreadable' ? [] : before);
    if (isOn) accounts.add(accountId);
    else accounts.delete(accountId);
    const content = { version: 1, accounts: Object.fromEntries([...accounts].map((id) => [id, true])) };
    try {
      await mkdir(dirname(this.#path), { recursive: true });
      // Written beside the file and then renamed over it, so a crash while writing can't leave
      // half a file under the real name.
      await writeFile(`${this.#path}.tmp`, JSON.stringify(content, null, 2), { mode: 0o600 });
      await rename(`${this.#path}.tmp`, this.#path);
    } catch (error) {
      console.warn(`[private-ai] could not persist ${reasonOf(error)}`);
      throw error;
    }
    this.#accounts = accounts;
  }

  #read(): Set<string> | 'unreadable' {
    if (this.#accounts !== undefined) return this.#accounts;
    try {
      const { accounts } = JSON.parse(readFileSync(this.#path, 'utf8')) as { accounts: object };
      if (!accounts || typeof accounts !== 'object' || Array.isArray(accounts)) throw new Error('no accounts');
      // Only a literal `true` counts: `{"ann":false,"bob":1}` gives an empty set.
      const on = Object.entries(accounts).filter(([, isOn]) => isOn === true);
      this.#accounts = new Set(on.map(([id]) => id));
    } catch (error) {
      // No file means that nobody has chosen yet, which is "off". Any other fault, also JSON of
      // the wrong shape, must not look like that.
      const isMissing = (error as NodeJS.ErrnoException).code === 'ENOENT';
      this.#accounts = isMissing ? new Set() : 'unreadable';
      if (!isMissing)
        console.warn(
          `[private-ai] store unreadable, cloud AI is blocked until a choice is made ${reasonOf(error)}`,
        );
    }
    return this.#accounts;
  }
}

function reasonOf(error: unknown): string {
  return (error instanceof Error ? error.message : String(error)).slice(0, MOST_REASON);
}
