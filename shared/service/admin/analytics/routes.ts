// What the staff's figures are asked by. The screens send these once, by `adminFetch`; the service's tables are checked against
// this list. All take `days`, `people` and `country` in their query unless a line says otherwise.
import type { AdAttribution } from './ad-attribution.ts';
import type { ChatStats } from './chat.ts';
import type { CommentStats } from './comments.ts';
import type { CreateFlowStats, RunList, RunReplay } from './create-flows.ts';
import type { DataQuality } from './data-quality.ts';
import type { DesktopUse } from './desktop-use.ts';
import type { ExplainerStats } from './explainers.ts';
import type { FeedFunnel } from './feed-funnel.ts';
import type { GenMetrics } from './gen-metrics.ts';
import type { GenerationStats } from './generations.ts';
import type { GrowthOverview } from './growth.ts';
import type { InsightAnswers } from './insights.ts';
import type { CampaignState, LifecycleStats } from './lifecycle-email.ts';
import type { NorthStar } from './north-star.ts';
import type { PageEditingStats } from './page-editing.ts';
import type { Flywheel, GenDepth } from './platform-depth.ts';
import type { PowerUsers } from './power-users.ts';
import type { ProductUsage, UsageTrends } from './product-usage.ts';
import type { PublishedSites } from './published-sites.ts';
import type { ResponsesLadder } from './responses-ladder.ts';
import type { ExperimentList, LeakList, RetentionCohorts, RetentionCurves } from './retention.ts';
import type { SignInFlowStats } from './sign-in-flow.ts';
import type { TeammateAds } from './teammate-ads.ts';
import type { TeammateFunnel } from './teammate-funnel.ts';
import type { PilotNote, PilotTeams } from './teammate-pilot.ts';
import type { TeammateUsage } from './teammate-usage.ts';
import type { TeammateWeek2 } from './teammate-week2.ts';
import type { VisitorStats } from './visitors.ts';

/** Growth, chat, visitors and signing in. */
export interface GrowthFigureRoutes {
  'GET /sys-admin/analytics/growth': { answer: GrowthOverview };
  'GET /sys-admin/analytics/chat': { answer: ChatStats };
  'GET /sys-admin/analytics/visitors': { answer: VisitorStats };
  'GET /sys-admin/analytics/sign-in-flow': { answer: SignInFlowStats };
}

/** Platform depth, retention, how long generations take. */
export interface PlatformFigureRoutes {
  'GET /sys-admin/platform-depth/gen-depth': { answer: GenDepth };
  'GET /sys-admin/platform-depth/flywheel-funnel': { answer: Flywheel };
  'GET /sys-admin/retention/curves': { answer: RetentionCurves };
  'GET /sys-admin/retention/cohorts': { answer: RetentionCohorts };
  'GET /sys-admin/retention/experiments': { answer: ExperimentList };
  'GET /sys-admin/retention/leaks': { answer: LeakList };
  /** `hours` is 24, 168 or 720. */
  'GET /sys-admin/analytics/gen-metrics': { answer: GenMetrics };
  /** A file: `hours`, and `format` "csv" or "json". */
  'GET /sys-admin/analytics/gen-metrics/export': { answer: unknown };
}

/** The north star, usage, create runs, what generations have taught. */
export interface FlowFigureRoutes {
  'GET /sys-admin/analytics/north-star': { answer: NorthStar };
  'GET /sys-admin/analytics/power-users': { answer: PowerUsers };
  'GET /sys-admin/analytics/product-usage': { answer: ProductUsage };
  'GET /sys-admin/analytics/usage-trends': { answer: UsageTrends };
  'GET /sys-admin/analytics/create-flows': { answer: CreateFlowStats };
  /** `key`: a run's id, or the create session that it belongs to. */
  'GET /sys-admin/analytics/create-flows/run': { answer: RunReplay };
  /** With `flow`, `step` and `outcome`. The newest first. */
  'GET /sys-admin/analytics/create-flows/runs': { answer: RunList };
  'GET /sys-admin/analytics/data-quality': { answer: DataQuality };
}

/** What is made, and edited, and talked about. */
export interface MakingFigureRoutes {
  'GET /sys-admin/analytics/generations': { answer: GenerationStats };
  'GET /sys-admin/analytics/page-editing': { answer: PageEditingStats };
  'GET /sys-admin/analytics/feed-funnel': { answer: FeedFunnel };
  'GET /sys-admin/analytics/desktop-use': { answer: DesktopUse };
  'GET /sys-admin/analytics/explainers': { answer: ExplainerStats };
  'GET /sys-admin/analytics/comments': { answer: CommentStats };
}

/**
 * Reading and writing meet here: the sheet of teams is fetched with GET, and the PUT below it
 * changes the two fields that each `PilotTeam` takes over from `PilotNote`. `:workspace` is part
 * of the key as it stands, so types are looked up by the pattern; a path with an id filled in is
 * no key of this interface. `TeammateWeek2` is the only answer here without a `window`, so code
 * that handles all these sheets alike can't count on one.
 */
export interface TeammateFigureRoutes {
  'GET /sys-admin/analytics/teammate': { answer: TeammateFunnel };
  'GET /sys-admin/analytics/teammate-pilot': { answer: PilotTeams };
  'PUT /sys-admin/analytics/teammate-pilot/teams/:workspace': {
    /**
     * Either field can be sent alone: `{ pilot: true }` says nothing of `payment`. A `payment` of
     * null is a value of its own, unlike one left out, and JSON keeps that difference, since it
     * writes null but drops undefined. `{}` fits the type as well.
     */
    body: Partial<PilotNote>;
    /**
     * The whole note comes back, even after a body with one field. As `PilotTeam` extends
     * `PilotNote`, both fields can be laid over the team's row without renaming; the row's counts
     * aren't part of this answer.
     */
    answer: PilotNote;
  };
  'GET /sys-admin/analytics/teammate-ads': { answer: TeammateAds };
  'GET /sys-admin/analytics/teammate-usage': { answer: TeammateUsage };
  'GET /sys-admin/analytics/teammate-week2': { answer: TeammateWeek2 };
}

/** Insights, mails, advertisements, published sites and their answers. */
export interface InsightFigureRoutes {
  'GET /sys-admin/insights/headline': { answer: InsightAnswers['headline'] };
  'GET /sys-admin/insights/conversion': { answer: InsightAnswers['conversion'] };
  'GET /sys-admin/insights/retention': { answer: InsightAnswers['retention'] };
  'GET /sys-admin/analytics/lifecycle-email': { answer: LifecycleStats };
  'GET /sys-admin/lifecycle-email/campaigns/:campaign/sending': { answer: CampaignState };
  'PUT /sys-admin/lifecycle-email/campaigns/:campaign/sending': {
    /**
     * Both are optional, so one can change without naming the other. `{ sending: false }` and `{
     * perDay: 0 }` carry values that are falsy: whoever reads the body has to tell them from
     * undefined, not by truthiness. The type sets no bounds for `perDay`.
     */
    body: { sending?: boolean; perDay?: number };
    /**
     * The same type as the GET of this path answers, so a screen can put it in place of what it
     * had read.
     */
    answer: CampaignState;
  };
  'POST /sys-admin/lifecycle-email/campaigns/:campaign/test': { answer: { sent: boolean; reason?: string } };
  'GET /sys-admin/analytics/ad-attribution': { answer: AdAttribution };
  'GET /sys-admin/analytics/published-sites': { answer: PublishedSites };
  'GET /sys-admin/analytics/responses-ladder': { answer: ResponsesLadder };
}

/**
 * Joins the six groups into one map from method and path to types: `FigureRoutes['GET
 * /sys-admin/retention/leaks']['answer']` is `LeakList`. The method belongs to the key, which is
 * why the GET and PUT of a campaign's `sending` can stand side by side with different shapes. A
 * new group has to be named here, or its routes are missing from the map. If two groups declare
 * one key with different types, the interface doesn't compile; with identical types the repetition
 * passes unnoticed. Nothing of this exists at run time, so the routes can't be listed from it
 * there.
 */
export interface FigureRoutes
  extends GrowthFigureRoutes,
    PlatformFigureRoutes,
    FlowFigureRoutes,
    MakingFigureRoutes,
    TeammateFigureRoutes,
    InsightFigureRoutes {}
