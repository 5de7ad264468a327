// A speech engine for computers with eSpeak NG: it takes the speech engine's lines, and speaks. It can't hear.
import { type ChildProcess, spawn } from 'node:child_process';
import { createInterface } from 'node:readline';

/**
 * One line of JSON from standard input. Nothing checks its shape, so speak gives the fields it
 * uses defaults.
 */
interface Asked {
  op?: string;
  id?: string;
  text?: string;
  lang?: string;
  voice?: string;
  out?: string;
  speed?: number;
}

/**
 * Words a minute at speed 1. The speed is held between 0.5 and 2, which gives 83 to 330.
 */
const USUAL_SPEED = 165;
/** By the role that a speaker has, as in "woman-2": a voice and its height. */
const VOICES: Readonly<Record<string, [variant: string, pitch: number]>> = {
  'woman-1': ['f3', 52],
  'woman-2': ['f2', 46],
  'woman-3': ['f4', 58],
  'man-1': ['m3', 42],
  'man-2': ['m1', 36],
  'man-3': ['m7', 48],
  'girl-1': ['f5', 80],
  'girl-2': ['f2', 86],
  'boy-1': ['m4', 74],
  'boy-2': ['m5', 80],
};

/** What eSpeak NG calls them. */
const LANGUAGES: Readonly<Record<string, string>> = { zh: 'cmn', no: 'nb' };

const { espeak } = JSON.parse(process.argv[process.argv.indexOf('--config') + 1] ?? '{}') as { espeak: string };
/**
 * The child that was started last. A "cancel" line acts on this one, whatever id it names.
 */
let speaking: { id?: string; child: ChildProcess; isCancelled: boolean } | null = null;

/**
 * Standard output carries one JSON object a line, so nothing else may be printed there; the
 * children's output is ignored for that reason too.
 */
const tell = (event: object) => void process.stdout.write(`${JSON.stringify(event)}\n`);

function speak({ id, text = '', lang = 'en', voice = '', out = '', speed = 1 }: Asked): void {
  const fail = (code: string) => tell({ event: 'error', id, code });
  if (!/^[a-z]{2,3}(?:-[a-z\d]{2,8})*$/i.test(lang)) {
    fail('unsupported_language');
    return;
  }
  const [variant, pitch] = VOICES[voice] ?? VOICES['woman-1']!;
  const began = Date.now();
  // Tries the language with its region first. If eSpeak NG refuses "de-xx", it runs again with
  // "de", which has no hyphen, so a second refusal ends in an error. `ms` covers both tries.
  const run = (language: string) => {
    const rate = Math.round(Math.min(2, Math.max(0.5, speed)) * USUAL_SPEED);
    const how = ['-v', `${language}+${variant}`, '-p', String(pitch), '-s', String(rate)];
    const child = spawn(espeak, [...how, '-w', out, '-b', '1', '--stdin'], {
      stdio: ['pipe', 'ignore', 'ignore'],
    });
    // Each run has its own object, so the late exit of an earlier child can't clear a newer one
    // from `speaking`.
    const current = { id, child, isCancelled: false };
    speaking = current;
    // A child that ends before it has read the text breaks the pipe. Without a listener, that
    // error would end this whole program.
    child.stdin!.on('error', () => {});
    child.stdin!.end(text);
    child.on('error', () => fail('missing_models'));
    child.on('exit', (code) => {
      if (speaking === current) speaking = null;
      if (current.isCancelled) fail('cancelled');
      else if (code === 0) tell({ event: 'done', id, path: out, ms: Date.now() - began });
      else if (language.includes('-')) run(language.split('-')[0]!);
      else fail('unsupported_language');
    });
  };
  const asked = lang.toLowerCase();
  // The table is asked by the first part alone: "zh-TW" becomes "cmn", while "en-GB" isn't in it
  // and stays "en-gb".
  run(LANGUAGES[asked.split('-')[0]!] ?? asked);
}

createInterface({ input: process.stdin })
  .on('line', (line) => {
    const asked = JSON.parse(line) as Asked;
    if (asked.op === 'speak') speak(asked);
    else if (asked.op === 'transcribe') tell({ event: 'error', id: asked.id, code: 'unsupported_language' });
    else if (asked.op === 'cancel' && speaking) {
      // A killed child has no exit code 0, so without this mark its exit would look like a refused
      // language and start the next try.
      speaking.isCancelled = true;
      speaking.child.kill();
    } else if (asked.op === 'quit') process.exit();
  })
  .on('close', () => process.exit());
tell({ event: 'ready' });
