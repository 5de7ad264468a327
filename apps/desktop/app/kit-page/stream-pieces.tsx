// The cards that are shown while something is made, and when it is there.
import { type ReactNode, useState } from 'react';
import { readLiveDto } from '#shared/motion/explainer/live-reading.ts';
import { STREAM_THEME_CSS } from '../core/kit/type/stream-theme.ts';
import {
  EXPORT_SHEET_CSS,
  ExportResult,
  type ExportShape,
  ExportShapeChoice,
} from '../generation/cards/export-sheet.tsx';
import { FileNameCard } from '../generation/cards/file-name-card.tsx';
import { ImageRunView } from '../generation/cards/image-run-card.tsx';
import { VideoResultCard } from '../generation/cards/video-result-card.tsx';
import { VideoRunCard } from '../generation/cards/video-run-card.tsx';
import '../generation/stream/surface.css';
import { ExampleExplainer } from '../motion/player/example-explainer.tsx';
import { KitRow } from './kit-row.tsx';

/**
 * A request in its long form: the wish itself, then the choices and the known facts, each under a
 * heading after a blank line. Its “Four” agrees with the total of 4 in the run that is drawn from
 * it.
 */
const PICTURES = `A poster for the spring fair, with boats on the quay

Choices:
- Style? Watercolour, soft light
- How many? Four

Known facts:
- Place: the old harbour`;

/**
 * The place in this list makes the id, `s0` to `s4`. `LIVE` names scenes by those ids, so a change
 * of order here has to be followed there.
 */
const SCENES = [
  'The harbour at dawn',
  'Who comes to the fair',
  'Three knots',
  'The slow race',
  'See you there',
];
/**
 * A video caught halfway. The scenes `s0` and `s1` are voiced, while `s2`, “Three knots”, is being
 * drawn: it is the title in `next`, the id in `drawing` and the only scene with a diagram. The
 * lengths in `sec` add up to 39 seconds. The reading happens when the module loads, and the `!`
 * takes for granted that this record can be read.
 */
const LIVE = readLiveDto({
  v: 1,
  at: 1,
  writing: true,
  title: 'The spring fair',
  theme: 'sunrise',
  next: 'Three knots',
  brief: { length: 'short', voice: 'warm-female', narrated: true },
  scenes: SCENES.map((title, at) => ({
    id: `s${at}`,
    title,
    layout: at === 0 ? 'title' : 'center',
    narration: `${title}.`,
    ...(at === 2 ? { visual: { kind: 'diagram' } } : { visual: { kind: 'icon', icon: 'anchor' } }),
  })),
  drawing: ['s2'],
  voiced: { s0: 7, s1: 7 },
  sec: { s0: 9, s1: 9, s2: 8, s3: 7, s4: 6 },
})!;
/**
 * What the running and the failed card have in common. Each adds its own `row` and `startedAt`;
 * the failed one has neither a row nor a start, but a reason in `refused`.
 */
const VIDEO = {
  request: 'A video about the spring fair',
  title: 'The spring fair',
  jobId: null,
  narration: true,
  ended: false,
  stopping: false,
  onStop: () => {},
  onRetry: () => {},
};

export function StreamPieces(): ReactNode {
  // Worked out once, when the piece first appears, so the runs look nine seconds old at the start.
  // Taken on each render instead, choosing a shape would set the clock back.
  const [startedAt] = useState(() => Date.now() - 9000);
  // The one choice on this page that is kept: the export row shows the shape that was pressed.
  const [shape, setShape] = useState<ExportShape>('landscape');
  // One picture of four is done, so the run stands at a quarter.
  const drawing = { id: 'p', progress: { done: 1, total: 4 } };
  // The theme and the export sheet keep their styles as text, so they are put on the page here,
  // ahead of the cards. The name card is told that `the-spring-fair.html` is taken, to try a
  // request whose words are already a file's name.
  return (
    <div className="kit-cards">
      <style>{STREAM_THEME_CSS + EXPORT_SHEET_CSS}</style>
      <KitRow name="The name of a new file">
        <Card>
          <FileNameCard
            request="The spring fair"
            taken={new Set(['the-spring-fair.html'])}
            onConfirm={() => {}}
            onCancel={() => {}}
          />
        </Card>
      </KitRow>
      <KitRow name="Pictures that are being drawn">
        <Card>
          <ImageRunView run={drawing} request={PICTURES} startedAt={startedAt} />
        </Card>
      </KitRow>
      <KitRow name="A video: being made, failed, and there">
        <Card>
          <VideoRunCard
            {...VIDEO}
            row={{ id: 'v', progress: { stage: 'diagrams', done: 2, total: 5 } }}
            startedAt={startedAt}
            live={LIVE}
          />
        </Card>
        <Card>
          <VideoRunCard {...VIDEO} row={null} startedAt={null} refused="motion_busy" />
        </Card>
        <Card>
          <VideoResultCard
            result={{ title: 'The spring fair', seconds: 64, scenes: 5 }}
            jobId={null}
            filePath="fair.html"
            fallbackTitle=""
            onPlay={() => {}}
            onOpen={() => {}}
            onExport={() => {}}
            onInsert={() => {}}
          />
        </Card>
      </KitRow>
      <KitRow name="An explainer, to show what one is">
        <ExampleExplainer />
      </KitRow>
      <KitRow name="Exporting a video: its shape, and the file">
        <ExportShapeChoice shape={shape} onChoose={setShape} />
        <ExportResult
          name="The spring fair.mp4"
          size="12 MB"
          busy={false}
          onDownload={() => {}}
          onSubtitles={() => {}}
        />
      </KitRow>
    </div>
  );
}

/**
 * The frame for a single card, with the stream's root outside and its card within. The explainer
 * and the export pieces stand in their rows without it.
 */
function Card({ children }: { children: ReactNode }): ReactNode {
  return (
    <div className="gss-root kit-card">
      <div className="gss-card">{children}</div>
    </div>
  );
}
