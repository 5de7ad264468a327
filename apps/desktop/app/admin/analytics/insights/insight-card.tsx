// A card with an insight in it: its heading, and below it the insight, that it is on its way, or that it can't be had.
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { Card, type CardProps } from '../sheet/figures.tsx';
import './insights.css';
import type { Insight } from './use-insight.ts';

export interface InsightCardProps<Data> extends Pick<CardProps, 'title' | 'subtitle' | 'wide' | 'index'> {
  /** Small, at the right of the heading. */
  meta?: string;
  insight: Insight<Data>;
  /** How high its content is, so that nothing moves when it comes. */
  room: number;
  children(data: Data): ReactNode;
}

export function InsightCard<Data>({
  meta,
  insight,
  room,
  children,
  ...card
}: InsightCardProps<Data>): ReactNode {
  return (
    <Card {...card} actions={meta && <small>{meta}</small>}>
      <div style={{ minHeight: insight.loading ? room : undefined }}>
        <CardBody {...insight}>{insight.data && children(insight.data)}</CardBody>
      </div>
    </Card>
  );
}

export interface CardBodyProps extends Pick<Insight<unknown>, 'loading' | 'error' | 'reload'> {
  children: ReactNode;
}

export function CardBody({ loading, error, reload, children }: CardBodyProps): ReactNode {
  if (error)
    return (
      <p className="in-failed" role="alert">
        Couldn't load{' '}
        <Button look="outline" onClick={reload}>
          Try again
        </Button>
      </p>
    );
  return loading ? (
    <p className="sh-empty" role="status">
      Loading…
    </p>
  ) : (
    children
  );
}
