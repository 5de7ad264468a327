// Speaks with the voices that macOS has.
import { execFile } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { SpeakerVoice } from '#shared/page/making/cast-roles.ts';

const SAY = '/usr/bin/say';
const LIST_MS = 10_000;
/**
 * A longer run is killed, and speak then rejects. A listing that takes longer than its own limit
 * counts as no voices.
 */
const SPEAK_MS = 120_000;

export interface SystemVoice {
  /** As the system lists it. */
  name: string;
  /** A language and a region, as in "pt_BR". */
  locale: string;
  /**
   * False says no more than that the name isn't in MEN.
   */
  man: boolean;
  quality: 0 | 1 | 2;
}

/** Voices for fun. */
const NOVELTY = new Set(
  'albert,bad news,bahh,bells,boing,bubbles,cellos,good news,jester,organ,superstar,trinoids,whisper,wobble,zarvox'.split(
    ',',
  ),
);
const MEN = new Set(
  'aaron,alex,arthur,carlos,daniel,diego,eddy,fred,grandpa,gordon,jacques,jorge,juan,lee,luca,luciano,magnus,majed,markus,martin,maged,nicolas,oliver,otoya,ralph,reed,rishi,rocko,thomas,tom,xander,yannick,yuri'.split(
    ',',
  ),
);

/**
 * Reads lines such as "Daniel (Enhanced)  en_GB  # Hello": the name is "Daniel (Enhanced)", `man`
 * is true by the bare "daniel", and the quality is 1. Lines of another shape are skipped.
 */
export function parseSayVoices(listing: string): SystemVoice[] {
  return listing.split('\n').flatMap((line) => {
    const [, listed, locale] = /^(.+?)\s+([a-z]{2,3}_[A-Z\d]{2,3})\s+#/.exec(line) ?? [];
    if (!listed || !locale) return [];
    // Kept with its brackets, because `say` is later given this very name. The lists above are
    // asked without them.
    const name = listed.trim();
    const base = name
      .replace(/\s*\([^()]*\)$/, '')
      .trim()
      .toLowerCase();
    if (NOVELTY.has(base)) return [];
    const quality = /premium/i.test(name) ? 2 : /enhanced/i.test(name) ? 1 : 0;
    return [{ name, locale, man: MEN.has(base), quality }];
  });
}

/** `index` tells apart several who speak alike. */
export function pickSystemVoice(
  voices: readonly SystemVoice[],
  lang: string,
  kind: SpeakerVoice,
  index = 0,
): SystemVoice | null {
  // The region isn't compared: for "pt-BR", a voice with "pt_PT" will do as well.
  const own = lang.toLowerCase().split(/[-_]/)[0];
  const speaking = voices.filter(({ locale }) => locale.toLowerCase().split('_')[0] === own);
  const alike = speaking.filter(({ man }) => man === (kind === 'man' || kind === 'boy'));
  // With nobody of the wanted kind, any voice of the language is taken. The sort is stable, so
  // voices of equal quality keep the system's order and an index keeps its voice.
  const pool = (alike.length > 0 ? alike : speaking).toSorted((a, b) => b.quality - a.quality);
  // The index goes round: with 3 voices, index 4 gives the second. The 1 avoids a remainder by
  // zero, and an empty pool gives null.
  return pool[index % Math.max(1, pool.length)] ?? null;
}

type Run = (program: string, args: string[], options: object) => Promise<{ stdout: string }>;

export class SystemVoices {
  readonly #folder: string;
  readonly #run: Run;
  /**
   * The promise is kept, not its result, so callers that come at the same time share one run of
   * `say`.
   */
  #voices: Promise<SystemVoice[]> | undefined;

  constructor(folder: string, run: Run = promisify(execFile)) {
    this.#folder = folder;
    this.#run = run;
  }

  list(): Promise<SystemVoice[]> {
    this.#voices ??= this.#run(SAY, ['-v', '?'], { timeout: LIST_MS }).then(
      ({ stdout }) => parseSayVoices(stdout),
      () => [],
    );
    return this.#voices;
  }

  async canSpeak(lang: string): Promise<boolean> {
    // The kind makes no difference here, since pickSystemVoice falls back to the language's other
    // voices.
    return pickSystemVoice(await this.list(), lang, 'woman') !== null;
  }

  /** Gives a WAV file, or null when the computer has no voice for the language. */
  async speak(
    text: string,
    lang: string,
    kind: SpeakerVoice,
    index?: number,
    signal?: AbortSignal,
  ): Promise<string | null> {
    const voice = pickSystemVoice(await this.list(), lang, kind, index);
    if (!voice) return null;
    // Tells apart files that are begun in the same millisecond.
    const random = Number.parseInt(randomBytes(5).toString('hex'), 16).toString(36).padStart(6, '0').slice(-6);
    const stem = join(this.#folder, `sys-${Date.now().toString(36)}-${random}`);
    const spoken = `${stem}.wav`;
    // The text goes through a file, so neither its length nor a hyphen at its start matters to the
    // command line. Other users of the computer can't read it.
    await writeFile(`${stem}.txt`, text, { mode: 0o600 });
    try {
      const faster = kind === 'girl' || kind === 'boy' ? ['-r', '200'] : [];
      // 16 bits a sample, which readWav insists on.
      const out = ['-o', spoken, '--data-format=LEI16@24000', '-f', `${stem}.txt`];
      await this.#run(SAY, ['-v', voice.name, ...faster, ...out], { timeout: SPEAK_MS, signal });
      return spoken;
    } finally {
      // The text goes even when speaking fails. The WAV file stays, and is the caller's to delete,
      // as DeviceSpeech.record does.
      await rm(`${stem}.txt`, { force: true });
    }
  }
}
