// The cards that are shown while something is made, and when it is there.
import { type ReactNode, useState } from 'react';
import { STREAM_THEME_CSS } from '../core/kit/type/stream-theme.ts';
import {
  EXPORT_SHEET_CSS,
  ExportResult,
  type ExportShape,
  ExportShapeChoice,
} from '../generation/cards/export-sheet.tsx';
import { FileNameCard } from '../generation/cards/file-name-card.tsx';
import { ImageRunView } from '../generation/cards/image-run-card.tsx';
import type { LiveBuild } from '../generation/cards/video-live-build.tsx';
import { VideoResultCard } from '../generation/cards/video-result-card.tsx';
import { VideoRunCard } from '../generation/cards/video-run-card.tsx';
import '../generation/stream/surface.css';
import { KitRow } from './kit-row.tsx';

const PICTURES = `A poster for the spring fair, with boats on the quay

Choices:
- Style? Watercolour, soft light
- How many? Four

Known facts:
- Place: the old harbour`;

const SCENES = [
  'The harbour at dawn',
  'Who comes to the fair',
  'Three knots',
  'The slow race',
  'See you there',
];
const LIVE: LiveBuild = {
  title: 'The spring fair',
  brief: { length: 'short', voice: 'warm-female', narrated: true },
  kit3d: false,
  tiles: SCENES.map((title, at) => ({
    id: title,
    n: at + 1,
    title,
    state: at < 2 ? 'ready' : at === 2 ? 'drawing' : 'written',
    voiced: at < 2 ? 7 : null,
  })),
};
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
  const [startedAt] = useState(() => Date.now() - 9000);
  const [shape, setShape] = useState<ExportShape>('landscape');
  const drawing = { id: 'p', progress: { done: 1, total: 4 } };
  return (
    <div className="kit-cards">
      <style>{STREAM_THEME_CSS + EXPORT_SHEET_CSS}</style>
      <KitRow name="The name of a new file">
        <Card>
          <FileNameCard
            request="Make a presentation about the spring fair"
            taken={new Set(['spring-fair.html'])}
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

function Card({ children }: { children: ReactNode }): ReactNode {
  return (
    <div className="gss-root kit-card">
      <div className="gss-card">{children}</div>
    </div>
  );
}
