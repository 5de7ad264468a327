import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { SENSORY_MOMENTS, type SensoryMoment } from './decide.ts';
import { createSensoryKit, type SensoryKitOptions } from './kit.ts';
import { build } from './phone-host.ts';
import { createSensorySettingsStore, parseSensorySettings, SENSORY_SETTINGS_KEY } from './settings.ts';

// These replace Date as well, so the kit's `now` follows the advanced timers.
beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** A page whose sounds are told, with the time at which each began. */
function page(options: Partial<SensoryKitOptions> = {}, { loadMs = 0, type = 'auto' } = {}) {
  const began: string[] = [];
  const session = { type };
  class FakeContext {
    state = 'suspended';
    sampleRate = 24_000;
    destination = {};
    async resume(): Promise<void> {
      this.state = 'running';
    }
    createGain = () => ({ gain: { value: 0 }, connect() {} });
    createBuffer = () => ({ duration: 0 });
    createBufferSource = () => ({
      buffer: null as { name?: string } | null,
      connect() {},
      start() {
        // Beside the name stands the audio session's type at the start, which shows that the
        // session was switched before the sound began. Buffers from createBuffer have no name and
        // aren't noted.
        if (this.buffer?.name) began.push(`${this.buffer.name} ${session.type}`);
      },
    });
    /**
     * fetch answers with the address as its body, and soundOf maps each moment to its own name, so
     * the decoded buffer is named after its moment.
     */
    decodeAudioData = async (bytes: ArrayBuffer) => ({
      name: new TextDecoder().decode(bytes),
      duration: 0.2,
    });
  }
  const view = Object.assign(new EventTarget(), {
    document: Object.assign(new EventTarget(), { querySelectorAll: () => [] }),
    navigator: { audioSession: session, vibrate: vi.fn() },
    AudioContext: FakeContext,
    setTimeout,
    requestAnimationFrame: (draw: () => void) => setTimeout(draw, 16),
    async fetch(address: string) {
      // A fake timer too: the load ends once a test has advanced the clock by loadMs.
      await new Promise((go) => setTimeout(go, loadMs));
      // One sound is missing, so a failed load can be seen to warn without stopping the others.
      return address === 'autoSent' ? new Response('', { status: 404 }) : new Response(address);
    },
  });
  const warn = vi.fn();
  const kit = createSensoryKit({
    view: view as never,
    settings: createSensorySettingsStore(null, view),
    host: () => null,
    now: () => Date.now(),
    soundOf: Object.fromEntries(SENSORY_MOMENTS.map((name) => [name, name])) as Record<SensoryMoment, string>,
    syncUnlock: false,
    isBackground: () => false,
    wasTouched: () => false,
    log: { debug() {}, warn, isEnabled: () => false },
    ...options,
  });
  const press = (type = 'click') => {
    // A plain object, since an Event made by a script is never trusted and the kit would ignore
    // it.
    kit.onGesture({ type, isTrusted: true, key: 'a' } as never);
  };
  return { kit, view, began, session, warn, press };
}

test('a press unlocks the sounds; a file that lands is heard and felt, over other music', async () => {
  const { kit, began, session, view, press, warn } = page();
  // Neither heard nor felt, so it isn't kept as the last play; otherwise the next 'landed' would
  // be held back as a repeat.
  expect(kit.play('landed').why.sound).toBe('noGesture');
  // The keydown marks the page as touched, and the keyup, being a release, starts the unlocking.
  // With syncUnlock off, a keydown alone would load nothing.
  press('keydown');
  press('keyup');
  await vi.advanceTimersByTimeAsync(50);
  expect(warn).toHaveBeenCalledExactlyOnceWith('[sensory] sound did not load', {
    moment: 'autoSent',
    error: 'Error',
  });
  kit.play('landed');
  await vi.advanceTimersByTimeAsync(0);
  expect(began).toEqual(['landed ambient']);
  expect(view.navigator.vibrate).toHaveBeenCalledOnce();
  // Long enough for the 200 ms sound to end and the session to be given back, yet within the 1000
  // ms repeat window that the next play must meet.
  await vi.advanceTimersByTimeAsync(251);
  expect(session.type).toBe('auto');
  // A preview in the settings is heard all the same.
  expect(kit.play('landed').why.sound).toBe('repeat');
  expect(kit.play('landed', { sample: true }).sound).toBe(true);
  await vi.advanceTimersByTimeAsync(0);
  expect(began).toHaveLength(2);
});

// A sound that is ready too late after its moment is dropped rather than played.
test.for([
  [200, ['landed ambient']],
  [400, []],
] as const)('a sound that takes %i ms to load', async ([loadMs, heard]) => {
  const { kit, began } = page({ wasTouched: () => true }, { loadMs });
  kit.play('landed');
  await vi.advanceTimersByTimeAsync(1000);
  expect(began).toEqual(heard);
});

test('where sounds are unlocked inside a press, that is when they are; not while they are off', async () => {
  // With syncUnlock the kit acts on the press itself and doesn't wait for a release, so a lone
  // mousedown is enough here.
  const { kit, view, press } = page({ syncUnlock: true });
  const made = vi.spyOn(view, 'AudioContext');
  kit.settings.set({ muted: true });
  press('mousedown');
  expect(made).not.toHaveBeenCalled();
  kit.settings.set({ muted: false });
  press('mousedown');
  expect(made).toHaveBeenCalledOnce();
});

test('the switch is read anew when another window changes it', () => {
  const kept = new Map<string, string>();
  const storage = {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => void kept.set(key, value),
  };
  const view = new EventTarget();
  const store = createSensorySettingsStore(storage, view);
  const hear = vi.fn();
  // Subscribed first, so its failure would keep `hear` from being called if change() didn't catch
  // it.
  store.subscribe(() => {
    throw new Error('a screen that fails');
  });
  store.subscribe(hear);
  // Written past the store's set(), as another window would do it; the store learns of it through
  // the event alone.
  kept.set(SENSORY_SETTINGS_KEY, '{"enabled":false}');
  view.dispatchEvent(Object.assign(new Event('storage'), { key: 'another' }));
  expect(store.get().enabled).toBe(true);
  view.dispatchEvent(Object.assign(new Event('storage'), { key: SENSORY_SETTINGS_KEY }));
  expect(store.get()).toEqual({ enabled: false, muted: false });
  expect(hear).toHaveBeenCalledOnce();
});

// 'null' and '7' are valid JSON without the two fields, '{' fails to parse, and "no" isn't a
// boolean. Each field falls back by itself.
test.for(['', 'null', '{', '7', '{"enabled":"no"}'])('kept settings of %o are the first ones', (stored) => {
  expect(parseSensorySettings(stored)).toEqual({ enabled: true, muted: false });
});

test('a phone’s program taps finely, and says whether it is silent', async () => {
  // build() listens for visibilitychange on the global document when the bridge knows
  // 'audio.allowed'.
  vi.stubGlobal('document', new EventTarget());
  const calls: unknown[][] = [];
  const bridge = (caps: string[]) => ({
    has: (name: string) => caps.includes(name),
    async call(...given: unknown[]) {
      calls.push(given);
      return given[0] === 'audio.allowed' ? { allowed: true } : { ok: true };
    },
  });
  expect(build(bridge(['moment.play']) as never, false)).toBeNull();
  expect(build(bridge([]) as never, true)).toBeNull();
  const whole = build(bridge(['moment.play', 'audio.allowed']) as never, true)!;
  // Sound is refused at first because the bridge's answer is still on its way; the timers below
  // let it arrive.
  expect([whole.taps!('landed'), whole.taps!('autoSent'), whole.soundAllowed!()]).toEqual([true, false, false]);
  await vi.advanceTimersByTimeAsync(0);
  expect(whole.soundAllowed!()).toBe(true);
  const older = build(bridge(['haptics.impact']) as never, true)!;
  expect([await older.haptic('landed'), await older.haptic('autoSent')]).toEqual([true, false]);
  // The last call is still the one for 'landed': 'autoSent' maps to null and never reaches the
  // bridge.
  expect(calls.at(-1)).toEqual(['haptics.impact', { style: 'success' }]);
  // Undefined, not false: the kit takes just false as a silent device, so this program doesn't
  // block sounds.
  expect(older.soundAllowed!()).toBeUndefined();
});
