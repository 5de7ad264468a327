// A demo that plays once somebody sees it, with one control.
import { Pause, Play, RotateCcw } from 'lucide-react';
import { type ReactNode, useMemo, useRef } from 'react';
import { trackFeedSection } from '../../../core/analytics/feed-sections.ts';
import { IconButton } from '../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { useOnScreen } from '../../../motion/player/use-on-screen.ts';
import { useLocalizedStage } from '../localized-stage.ts';
import type { StageDemo } from '../steps.ts';
import { stageTimeline } from '../timeline.ts';
import { StageWindow } from '../window/stage-window.tsx';
import './mini-stage.css';
import { useStageClock } from './stage-clock.ts';
import { StageUi } from './stage-ui.ts';

export interface MiniStageProps {
  demo: StageDemo;
  /** Under which the visitor's presses are counted; without it they aren't. */
  section?: string;
  item?: string;
  /** Says below the window what happens. */
  caption?: boolean;
  /** Hears when the end has stood there for `restMs`, unless the visitor plays it again meanwhile. */
  onEnd?(): void;
  restMs?: number;
}

/** Another demo begins from its start; the same one in another language goes on. */
export function MiniStage(props: MiniStageProps): ReactNode {
  return (
    <StageUi value={useLocalizedStage()}>
      <Player key={props.demo.id} {...props} />
    </StageUi>
  );
}

function Player({ demo, section, item = demo.id, caption = true, onEnd, restMs }: MiniStageProps): ReactNode {
  const { t } = useTranslation();
  const box = useRef<HTMLDivElement>(null);
  const tl = useMemo(() => stageTimeline(demo), [demo]);
  const clock = useStageClock(tl, useOnScreen(box), onEnd, restMs);
  const { action, label, Icon } = CONTROLS[clock.state];
  const press = () => {
    if (section) trackFeedSection(section, action, item);
    clock[action]();
  };
  return (
    <div ref={box} className="stg-player" data-state={clock.state} data-caption={caption || undefined}>
      <StageWindow demo={demo} tl={tl} phase={clock.phase} caption={caption} />
      <IconButton label={t(label)} testId="stage-control" onClick={press}>
        <Icon size={16} aria-hidden="true" />
      </IconButton>
    </div>
  );
}

const CONTROLS = {
  ended: { action: 'replay', label: 'feed.stage.replay', Icon: RotateCcw },
  playing: { action: 'pause', label: 'feed.stage.pause', Icon: Pause },
  stopped: { action: 'play', label: 'feed.stage.play', Icon: Play },
} as const;
