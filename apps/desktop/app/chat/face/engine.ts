// Moves a live face: toward what Vyr does, after what it sees, with short gestures on top. It draws a frame when the
// page's loop asks, and says when it needs the next one; at rest, off the screen or taken away it needs none.

import { faceDrawing } from './draw.ts';
import { type FaceEvent, faceBus } from './face-bus.ts';
import {
  type FaceGesture,
  GESTURE_MS,
  gesturesAt,
  type PlayedGesture,
  toneGesture,
  transitionGesture,
} from './gestures.ts';
import { Hand } from './hand.ts';
import {
  ATTENTION_HOLD_MS,
  CARET_HOLD_MS,
  distance,
  lookTarget,
  POINTER_HOLD_MS,
  type Point,
  reachOf,
  type SeenPoint,
} from './looking.ts';
import {
  askForFrame,
  joinPage,
  type LiveFace,
  lastPointer,
  layoutCount,
  leavePage,
  wirePage,
} from './page-loop.ts';
import { type Beat, idlePlan, workBlinkPlan } from './plans.ts';
import {
  addPose,
  basePose,
  clampPose,
  type Direction,
  type FaceActivity,
  type MessageTone,
  WORKING,
} from './pose.ts';
import { type Look, targetPose } from './procedural.ts';
import { propAt, propFor, SPARKS_MS } from './props.ts';
import { hasSettled, springsAt, stepFace } from './springs.ts';

export interface FaceInputs {
  activity: FaceActivity;
  tone?: MessageTone;
  /** Characters a second of the answer that streams in; 0 when none does. */
  rate?: number;
  /** How many things the turn has made so far. */
  made?: number;
  /** When the turn ended, as `Date.now()`. */
  doneAt?: number | null;
}

export interface FaceOptions {
  /** Every choice of this face follows from it. */
  seed: number;
  size: number;
  /** Greets by opening the eyes. */
  wake?: boolean;
  /** Says hello once the eyes are open. */
  hello?: boolean;
  /** Reacts to the pointer on the mark. */
  interactive?: boolean;
  /** Looks at the pointer when it comes near. */
  follow?: boolean;
  props?: boolean;
}

/** A centre that was measured this long ago is measured again. */
const CENTRE_MS = 1000;
/** After a look to somewhere else the face plays no beat for a while. */
const LOOKED_MS = 700;
const POKES: FaceGesture[] = ['happy', 'wink', 'surprise'];

/**
 * 'error' ends a turn too but stays out of this set: open and change test for it apart, and a face
 * that starts with an error still asks for its prop.
 */
const FINISHED: ReadonlySet<FaceActivity> = new Set<FaceActivity>(['done', 'proud']);

/**
 * Inputs, bus events and the pointer change fields and ask for a frame; tick then turns those
 * fields into one pose and draws it. All times are on the performance.now() clock. Beats and
 * blinks are offsets from since, the start of the current activity, while gestures and the held
 * prop carry absolute times, so the two kinds must not be mixed. start has no effect after
 * destroy, as hasStarted stays true.
 */
export class FaceEngine implements LiveFace {
  private readonly root: HTMLElement;
  private readonly options: FaceOptions;
  /**
   * 1 where text runs left to right, -1 where it runs right to left. Read once, so a later change
   * of the page's direction does not turn the face.
   */
  private readonly d: Direction;
  private readonly drawing;
  private readonly hand = new Hand();
  private inputs: Required<FaceInputs> = withDefaults({ activity: 'idle' });
  private hasStarted = false;
  private readonly ends: (() => void)[] = [];

  private since = 0;
  private lastFrame = 0;
  private springs = springsAt(basePose('idle', 1));
  private gestures: PlayedGesture[] = [];
  /**
   * Grows with each plan and goes into the seeds of the pose, the prop and the plans, so an
   * activity that comes back gets other seeds than before.
   */
  private epoch = 0;
  private beats: Beat[] = [];
  private blinks: number[] = [];

  private isSeen = true;
  private isHovered = false;
  private isDragging = false;
  private pokes = 0;
  private caret: SeenPoint | null = null;
  private attention: SeenPoint | null = null;
  /**
   * The time is when the gaze last turned by more than 0.25, not when it last looked; playDue
   * holds beats back for LOOKED_MS after it.
   */
  private looked: { look: Look; at: number } | null = null;
  private centre: (Point & { layout: number; at: number }) | null = null;

  constructor(root: HTMLElement, options: FaceOptions) {
    this.root = root;
    this.options = options;
    this.d = root.matches(':dir(rtl)') ? -1 : 1;
    this.drawing = faceDrawing(root, options.size);
  }

  /** Begins once. */
  start(inputs: FaceInputs): void {
    if (this.hasStarted) return;
    this.hasStarted = true;
    wirePage();
    const now = performance.now();
    this.inputs = withDefaults(inputs);
    this.since = now;
    this.lastFrame = now;
    this.springs = springsAt(basePose(inputs.activity, this.d));
    this.root.dataset.engine = '';
    this.open(now);
    this.plan();
    // Finished activities ask for nothing here: their sparks come from open, and only when the
    // turn ended less than SPARKS_MS ago.
    if (!this.hand.up && !FINISHED.has(inputs.activity)) this.askForProp(now);
    this.listen();
    joinPage(this);
  }

  update(inputs: FaceInputs): void {
    // A first update acts as the start, since there are no earlier inputs to compare with.
    if (!this.hasStarted) {
      this.start(inputs);
      return;
    }
    const now = performance.now();
    const before = this.inputs;
    this.inputs = withDefaults(inputs);
    const { activity, made } = this.inputs;
    // What was made goes first: handOver needs the sheet or picture still held, while change asks
    // for the next prop and may already let it go. Both read the new inputs.
    if (made > before.made) this.presentMade(now, activity === before.activity);
    if (activity !== before.activity) this.change(before.activity, now);
    askForFrame();
  }

  /** Stops and gives the markup back to the stylesheet. */
  destroy(): void {
    leavePage(this);
    for (const end of this.ends.splice(0)) end();
    delete this.root.dataset.engine;
    this.drawing.clear();
  }

  /**
   * Draws one frame and answers when the next is needed: 'frame' for at once, or a time on the
   * frame clock, where Infinity means not before something asks.
   */
  tick(now: number): 'frame' | number {
    if (!this.isSeen || !this.root.isConnected) return Number.POSITIVE_INFINITY;
    // A step is at most 50 ms, so after a rest of 2 s the springs move on by 0.05 s and do not
    // leap. A frame time before the last one counts as 0.
    const seconds = Math.min(0.05, Math.max(0, (now - this.lastFrame) / 1000));
    this.lastFrame = now;
    const { activity, tone, rate } = this.inputs;
    const isWorking = WORKING.has(activity);
    // Must come before playDue, which reads what this leaves in looked.
    const look = this.lookAt(now);
    this.playDue(now);
    // A gesture that starts later has a negative age and stays, which also keeps the frames coming
    // until it begins.
    this.gestures = this.gestures.filter(({ name, start }) => now - start < GESTURE_MS[name]);
    const target = targetPose({
      activity,
      tone,
      d: this.d,
      time: now - this.since,
      seed: this.options.seed + this.epoch * 7919,
      rate,
      look,
      isHovered: this.isAttended,
    });
    this.springs = stepFace(this.springs, target, seconds, activity === 'searching' && !look);
    // Gestures are added after the spring step and are not part of the target, so they keep their
    // own timing and do not lag behind as the springs do.
    this.drawing.apply(clampPose(addPose(this.springs.pose, gesturesAt(this.gestures, now))));
    this.drawHeld(now);
    if (isWorking || this.gestures.length || this.hand.isBusy || !hasSettled(this.springs, target))
      return 'frame';
    return this.nextNeed(now, look !== null);
  }

  /** Whether a move of the pointer may change what this face does. */
  wantsPointer(): boolean {
    if (!this.isSeen) return false;
    if (this.isAttended) return true;
    if (!this.options.follow) return false;
    const pointer = lastPointer();
    if (!pointer || this.centre?.layout !== layoutCount()) return true;
    // Wider than the reach itself: with a reach of 200, moves within 320 count, which also catches
    // a pointer on its way in or out.
    return distance(pointer, this.centre) < 1.6 * reachOf(this.options.size);
  }

  onEvent(event: FaceEvent): void {
    const now = performance.now();
    if (event.kind === 'caret') {
      // Only the first caret event after a silence of CARET_HOLD_MS perks the face; typing on just
      // renews the time.
      const isNew = !this.caret || now - this.caret.at > CARET_HOLD_MS;
      this.caret = { x: event.x, y: event.y, at: now };
      if (isNew && !WORKING.has(this.inputs.activity)) this.play('perk', now);
    } else if (event.kind === 'attention') {
      this.attention = { x: event.x, y: event.y, at: now };
      this.play('surprise', now);
    } else if (event.kind === 'drag') {
      if (event.on && !this.isDragging) this.play('perk', now);
      this.isDragging = event.on;
    } else this.play(event.gesture, now);
    askForFrame();
  }

  /** Goes on after a time out of sight, without what it missed. */
  resume(): void {
    const now = performance.now();
    this.lastFrame = now;
    const age = now - this.since;
    // Both lists hold ages, not clock times. With since at 1000 and now at 9000, whatever was due
    // up to age 8000 goes, or it would all fall due in the next tick.
    this.beats = this.beats.filter(({ at }) => at > age);
    this.blinks = this.blinks.filter((at) => at > age);
  }

  private get isAttended(): boolean {
    return this.isHovered || this.isDragging;
  }

  /**
   * The first case that fits wins: a finished turn, a fresh error, waking, then the tone of work
   * under way. An error older than its wince falls through and may still wake.
   */
  private open(now: number): void {
    const { activity, tone, doneAt } = this.inputs;
    const { wake, hello, props } = this.options;
    const ended = doneAt === null ? null : placed(doneAt, now);
    if (FINISHED.has(activity) && ended !== null) {
      this.play(activity === 'done' ? 'happy' : 'proud', ended);
      if (props && now - ended < SPARKS_MS) this.hand.show('sparks', ended);
    } else if (activity === 'error' && ended !== null && now - ended < GESTURE_MS.wince) {
      this.play('wince', ended);
    } else if (wake) {
      this.play('wake', now + 140);
      // wake starts at 140 and has the eyes open 620 ms later, at 760, so the greeting at 820
      // begins just after that, while wake still settles until 1240.
      if (hello) this.play('hello', now + 820);
    } else if (WORKING.has(activity)) {
      this.playTone(tone, now + 60);
    }
  }

  private change(before: FaceActivity, now: number): void {
    const { activity, tone, doneAt } = this.inputs;
    this.since = now;
    const gesture = transitionGesture(before, activity);
    const endsTurn = FINISHED.has(activity) || activity === 'error';
    // The end of a turn plays from the moment it happened: a face told 200 ms late joins the
    // gesture 200 ms in.
    if (gesture) this.play(gesture, endsTurn && doneAt !== null ? placed(doneAt, now) : now);
    if (WORKING.has(activity) && !WORKING.has(before)) this.playTone(tone, now + 120);
    this.askForProp(now);
    this.plan();
  }

  /** Something was made: it is handed over, and work that goes on takes the next sheet. */
  private presentMade(now: number, goesOn: boolean): void {
    const { activity } = this.inputs;
    const wasHeld = this.hand.handOver(now);
    if (WORKING.has(activity)) {
      // When the activity has changed as well, change asks for the prop right after this.
      if (wasHeld && goesOn) this.askForProp(now);
    } else if (!FINISHED.has(activity)) {
      this.play('proud', wasHeld ? now + 220 : now);
      // Queued and not shown, so the sparks wait until what is handed over has left. A change to
      // an activity without a prop leaves queued sparks in place.
      if (this.options.props) this.hand.queue('sparks', now);
    }
  }

  private askForProp(now: number): void {
    if (this.options.props) this.hand.ask(propFor(this.inputs.activity), now);
  }

  /**
   * One gesture of a name at a time: a second one is dropped while the first still runs or waits
   * for its start.
   */
  private play(name: FaceGesture, start: number, side = this.d): void {
    if (!this.gestures.some((played) => played.name === name)) this.gestures.push({ name, start, side });
  }

  private playTone(tone: MessageTone, start: number): void {
    const gesture = toneGesture(tone);
    if (gesture) this.play(gesture, start);
  }

  private plan(): void {
    this.epoch += 1;
    // The shift keeps the seed a whole number from 0 to 2^32 - 1.
    const seed = (this.options.seed + this.epoch * 104729) >>> 0;
    const { activity } = this.inputs;
    const isAtEase = activity === 'idle' || activity === 'listening';
    this.beats = isAtEase ? idlePlan(seed, activity) : [];
    // Work ends. An error may stand for a day, and then even its blinks come to rest.
    const blinks = WORKING.has(activity) ? 400 : activity === 'error' ? 12 : 0;
    this.blinks = workBlinkPlan(seed, blinks);
  }

  /**
   * Beats that fall due while the face is busy looking are lost, not put off; blinks play
   * regardless. Only the head of each list is tested, so both must be in order of time.
   */
  private playDue(now: number): void {
    const age = now - this.since;
    const isBusyLooking = this.isAttended || (this.looked !== null && now - this.looked.at < LOOKED_MS);
    while (this.beats[0] && this.beats[0].at <= age) {
      const { kind, side } = this.beats.shift()!;
      if (!isBusyLooking) this.play(kind, now, side);
    }
    while (this.blinks[0] !== undefined && this.blinks[0] <= age) {
      this.blinks.shift();
      this.play('blink', now);
    }
  }

  private lookAt(now: number): Look | null {
    const { follow = false, size } = this.options;
    const look = lookTarget({
      now,
      findCentre: () => this.findCentre(now),
      reach: reachOf(size),
      isHovered: this.isAttended,
      isWorking: WORKING.has(this.inputs.activity),
      follows: follow,
      pointer: lastPointer(),
      caret: this.caret,
      attention: this.attention,
    });
    // Eyes that follow a caret from letter to letter may blink; those that have just turned somewhere may not.
    if (look && (!this.looked || distance(look, this.looked.look) > 0.25)) this.looked = { look, at: now };
    return look;
  }

  private findCentre(now: number): Point | null {
    const layout = layoutCount();
    const { centre } = this;
    if (centre && centre.layout === layout && now - centre.at < CENTRE_MS) return centre;
    const { left, top, width, height } = this.root.getBoundingClientRect();
    // A width of 0 means the face has no box to look from. The null is not kept as an answer, so
    // the next call measures again.
    this.centre = width ? { x: left + width / 2, y: top + height / 2, layout, at: now } : null;
    return this.centre;
  }

  private drawHeld(now: number): void {
    const held = this.hand.at(now);
    if (!held || held.start > now) return;
    const { pose } = this.springs;
    const seed = this.options.seed + this.epoch * 7919;
    const frame = propAt({
      kind: held.kind,
      age: now - held.start,
      leaving: held.leftAt === null ? null : now - held.leftAt,
      handoff: held.handoff,
      time: now - this.since,
      seed,
      d: this.d,
      rate: this.inputs.rate,
      gaze: { x: pose.gx, y: pose.gy },
    });
    // An empty frame is passed on as well, before the hand is emptied; only an empty hand takes up
    // what is queued.
    this.drawing.drawProp(held.kind, frame, seed);
    if (!frame) this.hand.drop();
  }

  /** When a face at rest has to be drawn again. */
  private nextNeed(now: number, isLooking: boolean): number {
    const never = Number.POSITIVE_INFINITY;
    // A look at the pointer runs out with time only when the pointer is not on the face, so
    // hovering and dragging set no time here.
    const pointer = isLooking && !this.isAttended ? lastPointer() : null;
    const needs = [
      this.since + (this.beats[0]?.at ?? never),
      this.since + (this.blinks[0] ?? never),
      (this.caret?.at ?? never) + CARET_HOLD_MS,
      (this.attention?.at ?? never) + ATTENTION_HOLD_MS,
      (pointer?.at ?? never) + POINTER_HOLD_MS,
    ];
    // Times up to now were dealt with in this tick and would only wake the loop for nothing. With
    // none left the answer is Infinity.
    return Math.min(never, ...needs.filter((at) => at > now));
  }

  private listen(): void {
    const { root } = this;
    const watch = new IntersectionObserver((entries) => {
      const isSeen = entries.at(-1)!.isIntersecting;
      if (isSeen && !this.isSeen) this.resume();
      this.isSeen = isSeen;
      if (isSeen) askForFrame();
    });
    watch.observe(root);
    this.ends.push(
      () => watch.disconnect(),
      faceBus.on((event) => this.onEvent(event)),
    );
    if (!this.options.interactive) return;
    const heard = new AbortController();
    const hear = (name: 'pointerenter' | 'pointerleave' | 'pointerdown', act: (event: PointerEvent) => void) =>
      root.addEventListener(
        name,
        (event) => {
          act(event);
          askForFrame();
        },
        { signal: heard.signal, passive: true },
      );
    hear('pointerenter', ({ pointerType }) => {
      this.isHovered = pointerType !== 'touch';
    });
    hear('pointerleave', () => {
      this.isHovered = false;
    });
    hear('pointerdown', () => {
      // Pokes go round: happy, wink, surprise, then happy again. The count also moves on during
      // work, though a blink is played then.
      const poke = POKES[this.pokes % POKES.length]!;
      this.pokes += 1;
      this.play(WORKING.has(this.inputs.activity) ? 'blink' : poke, performance.now());
    });
    this.ends.push(() => heard.abort());
  }
}

/** The frame time of a moment on the clock, never ahead. */
function placed(moment: number, now: number): number {
  // Carries an age over from the wall clock: what ended 300 ms ago lies at 4700 when now is 5000.
  // A moment 300 ms ahead would give 5300 and is held at 5000.
  return Math.min(now, now - (Date.now() - moment));
}

function withDefaults(inputs: FaceInputs): Required<FaceInputs> {
  const { activity, tone = 'neutral', rate = 0, made = 0, doneAt = null } = inputs;
  return { activity, tone, rate, made, doneAt };
}
