// What the staff have changed of the sample past, which is worked out anew whenever somebody asks for it: a run that they
// have stopped stays stopped.
import { join } from 'node:path';
import type { World } from '../serving/area.ts';
import { oneForEach } from '../serving/one-for-each.ts';
import { readKept, writeKept } from '../workspaces/kept-record.ts';

type Fields = Readonly<Record<string, unknown>>;

export class Touched {
  readonly #path: string;
  readonly #changed: Map<string, Fields>;

  constructor(folder: string) {
    this.#path = join(folder, 'admin', 'touched.json');
    this.#changed = new Map(Object.entries(readKept<Record<string, Fields>>(this.#path) ?? {}));
  }

  /** The fields that are others since; none where nobody has changed anything. `about` is a kind and an id: "gen-run/ID". */
  of(about: string): Fields {
    return this.#changed.get(about) ?? {};
  }

  /** Everything of a kind that is no longer as it was, by its id. */
  allOf(kind: string): Map<string, Fields> {
    const found = [...this.#changed].filter(([about]) => about.startsWith(`${kind}/`));
    return new Map(found.map(([about, fields]) => [about.slice(kind.length + 1), fields]));
  }

  change(about: string, fields: Fields): void {
    this.#changed.set(about, { ...this.of(about), ...fields });
    writeKept(this.#path, Object.fromEntries(this.#changed));
  }
}

export const touchedOf = oneForEach(({ options }: World) => new Touched(options.folder));
