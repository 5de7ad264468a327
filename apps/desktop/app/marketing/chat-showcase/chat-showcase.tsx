// A chat with Vyr that plays by itself: a request is typed, and a small page is made of it, opened and used.
import { ArrowUp, FileText, Pause, Play } from 'lucide-react';
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { AgentMark } from '../../chat/face/agent-mark.tsx';
import { trackFeedSection, useFeedSectionView } from '../../core/analytics/feed-sections.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { Chip } from '../../core/kit/controls/chip.tsx';
import { useReducedMotion } from '../../core/kit/movement/reduced-motion.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { useOnScreen } from '../../motion/player/use-on-screen.ts';
import { boxWithin, useMeasure } from '../../onboarding/scenes/measure.ts';
import { Cursor } from '../../onboarding/scenes/pointer.tsx';
import {
  type ShowcaseTimeline,
  showcaseReached,
  showcaseTimeline,
  showcaseTyped,
  showcaseTypeSteps,
} from '../motion/showcase-timeline.ts';
import './chat-showcase.css';
import { SHOWCASE_EXAMPLES, type ShowcaseExample } from './examples.ts';
import { runLoop } from './frame-loop.ts';
import { phaseSpan, useShowcaseClock } from './showcase-clock.ts';
import { PageFrame } from './showcase-pages.tsx';

const ENOUGH_IN_VIEW = 0.25;

export function ChatShowcase(): ReactNode {
  const { t } = useTranslation();
  const [section, panel] = [useRef<HTMLElement>(null), useRef<HTMLDivElement>(null)];
  useFeedSectionView(section, 'chat', 'showcase');
  const [isPaused, setPaused] = useState(false);
  const isReduced = useReducedMotion();
  const isPlaying = useOnScreen(panel, ENOUGH_IN_VIEW) && !isPaused;

  const asks = SHOWCASE_EXAMPLES.map(({ key }) => t(`feed.chat.ex.${key}.ask`));
  const steps = asks.map(showcaseTypeSteps).join();
  const timelines = useMemo(
    () => steps.split(',').map((count, at) => showcaseTimeline(Number(count), SHOWCASE_EXAMPLES[at]!.hasFile)),
    [steps],
  );
  const { ex, cycle, phase, jump } = useShowcaseClock(timelines, isPlaying, isReduced);

  return (
    <section ref={section} className="cs" data-testid="chat-showcase">
      <h2 className="mk-heading">{t('feed.chat.title')}</h2>
      <p className="mk-body">{t('feed.chat.lede')}</p>
      <div ref={panel} className="cs-panel" data-phase={phase} aria-hidden="true">
        <Scene
          key={cycle}
          example={SHOWCASE_EXAMPLES[ex]!}
          ask={asks[ex]!}
          timeline={timelines[ex]!}
          phase={phase}
        />
      </div>
      <div className="cs-foot">
        {SHOWCASE_EXAMPLES.map(({ key }, at) => (
          <Chip
            key={key}
            isChosen={at === ex}
            data-testid={`chat-showcase-${key}`}
            onClick={() => {
              trackFeedSection('chat', 'click', key);
              jump(at);
              // Whoever chooses one wants to see it.
              setPaused(false);
            }}
          >
            {t(`feed.chat.ex.${key}.pick`)}
            {at === ex && !isReduced && (
              <Progress timeline={timelines[ex]!} phase={phase} isMoving={isPlaying} />
            )}
          </Chip>
        ))}
        {!isReduced && (
          <IconButton
            label={t(isPaused ? 'feed.stage.play' : 'feed.stage.pause')}
            onClick={() => {
              trackFeedSection('chat', isPaused ? 'play' : 'pause', 'showcase');
              setPaused(!isPaused);
            }}
          >
            {isPaused ? <Play size={16} aria-hidden="true" /> : <Pause size={16} aria-hidden="true" />}
          </IconButton>
        )}
      </div>
    </section>
  );
}

interface SceneProps {
  example: ShowcaseExample;
  ask: string;
  timeline: ShowcaseTimeline;
  phase: string;
}

/** Everything lies in its place from the start; the page lies where it is read, and is drawn in its card until it opens. */
function Scene({ example: { key, hasFile }, ask, timeline, phase }: SceneProps): ReactNode {
  const { t, locale } = useTranslation();
  const root = useRef<HTMLDivElement>(null);
  const [chat, slot, page, target] = [
    useRef<HTMLDivElement>(null),
    useRef<HTMLDivElement>(null),
    useRef<HTMLDivElement>(null),
    useRef<HTMLDivElement>(null),
  ];
  const has = (id: string): boolean => phase === 'still' || showcaseReached(timeline, phase, id);
  const on = (id: string): '' | undefined => (has(id) ? '' : undefined);
  const boxes = useMeasure(root, () => {
    const parts = [chat, slot, page, target].map(({ current }) => boxWithin(current, root.current));
    const [column, card, open, aim] = parts;
    if (!column || !card || !open || !aim) return null;
    // The chat stands in the middle until there is a page beside it.
    const aside = (root.current!.clientWidth - column.w) / 2 - column.x;
    return { aside, card: { ...card, x: card.x + aside }, open, aim };
  }, [locale, key]);
  const inCard = boxes && {
    translate: `${boxes.card.x - boxes.open.x}px ${boxes.card.y - boxes.open.y}px`,
    scale: `${boxes.card.w / boxes.open.w}`,
  };
  const aimed = boxes && (has('open') ? boxes.aim : boxes.card);
  const file = hasFile && (
    <span className="cs-file">
      <FileText size={15} aria-hidden="true" />
      <span dir="auto">{t('feed.chat.ex.quiz.file')}</span>
    </span>
  );

  return (
    <div ref={root} className="cs-scene" data-open={on('open')}>
      <div ref={chat} className="cs-chat" style={{ translate: has('open') ? 0 : boxes?.aside }}>
        <div className="cs-thread">
          <div className="cs-hello" data-off={on('sent')}>
            <AgentMark size={48} />
            <span dir="auto">{t('chat.hero.plain')}</span>
          </div>
          <div className="cs-said" data-on={on('sent')}>
            {file}
            <span dir="auto">{ask}</span>
          </div>
          <div className="cs-vyr" data-on={on('think')}>
            <AgentMark size={28} activity={has('reply') ? 'idle' : 'thinking'} />
            <div>
              <p className="cs-part" dir="auto" data-on={on('reply')}>
                {t(`feed.chat.ex.${key}.reply`)}
              </p>
              <div className="cs-card cs-part" data-on={on('card')}>
                <div ref={slot} className="cs-slot">
                  <FileText size={28} aria-hidden="true" />
                </div>
                <span dir="auto">{t(`feed.chat.ex.${key}.name`)}</span>
              </div>
            </div>
          </div>
        </div>
        <div className="cs-box">
          {!has('sent') && has('attach') && file}
          <span dir="auto" className="cs-typed">
            {has('sent') ? '' : showcaseTyped(timeline, phase, ask)}
          </span>
          <span className="cs-send" data-on={has('sent') ? undefined : on('type-1')} data-pressed={on('send')}>
            <ArrowUp size={16} aria-hidden="true" />
          </span>
        </div>
      </div>
      <div className="cs-room">
        <div ref={page} className="cs-page" data-on={on('card')} style={(!has('open') && inCard) || undefined}>
          <PageFrame
            t={t}
            ex={key}
            level={[1, 2, 3].filter((level) => has(`build-${level}`)).length}
            used={has('use')}
            targetRef={target}
          />
        </div>
      </div>
      <Cursor
        x={aimed ? aimed.x + aimed.w / 2 : 0}
        y={aimed ? aimed.y + aimed.h / 2 : 0}
        face="arrow"
        pressed={phase === 'use'}
        visible={phase !== 'still' && has('aim-open') && !has('rest')}
      />
    </div>
  );
}

interface ProgressProps {
  timeline: ShowcaseTimeline;
  phase: string;
  isMoving: boolean;
}

/** How far the example has come. After a pause it goes back to where its phase begins, as the phase does. */
function Progress({ timeline, phase, isMoving }: ProgressProps): ReactNode {
  const line = useRef<HTMLSpanElement>(null);
  useEffect(() => {
    const place = timeline.phases.findIndex(({ id }) => id === phase);
    const [from, span] = [timeline.phases[place]?.at ?? 0, phaseSpan(timeline, place)];
    let within = 0;
    return runLoop({
      visible: isMoving,
      tick(elapsed) {
        within = Math.min(within + elapsed, span);
        line.current?.style.setProperty('scale', `${(from + within) / timeline.duration} 1`);
      },
    });
  }, [timeline, phase, isMoving]);
  return <span ref={line} className="cs-progress" />;
}
