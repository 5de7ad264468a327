// The routes of the service below "/api/v1", by "METHOD /path": what each takes and what it answers. The app asks them by
// `ask` (app/core/service/ask.ts), and the tables of whoever answers are checked against the same list. An area keeps
// its routes in its own file of this folder, and has one line here.

import type { ChatRoutes } from '../chat/routes.ts';
import type { CommentRoutes } from '../comments/routes.ts';
import type { FormRoutes } from '../documents/form-routes.ts';
import type { LinkSyncRoutes, PageIntelligenceRoutes } from '../documents/intelligence/routes.ts';
import { encodeMediaPath } from '../files/media-address.ts';
import type { FromKitRoutes } from '../page/making/kit-request.ts';
import type { SignatureRoutes } from '../page/signature-request.ts';
import type { TeammateRoutes } from '../teammate/routes.ts';
import type { AccessRequestRoutes } from './access-requests.ts';
import type { AiSharingRoutes, ProfileRoutes, SafetyRoutes } from './account.ts';
import type { VisitRoutes } from './activity.ts';
import type { AudioRoutes, ChatAudioRoutes } from './audio.ts';
import type { BookingRoutes } from './booking.ts';
import type { AssignmentRoutes, ClassRoutes } from './classes.ts';
import type { DocConversionRoutes, SheetRoutes, ThumbnailRoutes } from './conversions.ts';
import type { CollectingRoutes, DatasetRoutes } from './datasets.ts';
import type { DocToolRoutes } from './doc-tools.ts';
import type { ExplainerRoutes, MotionRoutes } from './explainers.ts';
import type { FeedRoutes } from './feed.ts';
import type {
  FileRoutes,
  MediaRoutes,
  PageIdRoutes,
  PieceRoutes,
  PlaceRoutes,
  SearchRoutes,
  UploadRoutes,
} from './files.ts';
import type { AiRecordRoutes, GenerationRoutes, PageJobRoutes, PromptRoutes } from './generation.ts';
import type { GitHubRoutes } from './github.ts';
import type { CorvaneRoutes } from './growth/corvane.ts';
import type { KelvoraRoutes } from './growth/kelvora.ts';
import type { HealthRoutes } from './health.ts';
import type { DrawRoutes } from './image-routes.ts';
import type { LiveDataRoutes } from './live-data.ts';
import type { MaterialRoutes } from './materials.ts';
import type { GalleryRoutes } from './media-gallery.ts';
import type { NoticeRoutes, PushRoutes } from './notices.ts';
import type { OwnAccountRoutes } from './own-account.ts';
import type { AffiliateRoutes, AffiliateStaffRoutes } from './partners/affiliates.ts';
import type { AmbassadorRoutes, AmbassadorStaffRoutes } from './partners/ambassadors.ts';
import type { ContractorStaffRoutes } from './partners/contractor-staff.ts';
import type { ContractorRoutes } from './partners/contractors.ts';
import type { PartnerFileRoutes } from './partners/stored-files.ts';
import type { PasskeyRoutes } from './passkeys.ts';
import type { FlagRoutes } from './platform-flags.ts';
import type { PostRoutes } from './posts.ts';
import type { PublishedMailRoutes, PublishingRoutes } from './publishing.ts';
import type { ShareLinkRoutes, ShareRoutes } from './sharing.ts';
import type { BugRoutes, SupportRoutes, TicketRoutes } from './support.ts';
import type { VersionRoutes } from './versions.ts';
import type {
  AccessRoutes,
  CopyRoutes,
  MemberRoutes,
  WorkspaceListRoutes,
  WorkspaceSettingsRoutes,
} from './workspace-admin.ts';

export interface ServiceRoutes
  extends AccessRequestRoutes,
    AccessRoutes,
    AffiliateRoutes,
    AffiliateStaffRoutes,
    AiRecordRoutes,
    AiSharingRoutes,
    AmbassadorRoutes,
    AmbassadorStaffRoutes,
    AssignmentRoutes,
    AudioRoutes,
    BookingRoutes,
    BugRoutes,
    ChatAudioRoutes,
    ChatRoutes,
    ClassRoutes,
    CollectingRoutes,
    CommentRoutes,
    ContractorRoutes,
    ContractorStaffRoutes,
    CopyRoutes,
    CorvaneRoutes,
    DatasetRoutes,
    DocConversionRoutes,
    DocToolRoutes,
    DrawRoutes,
    ExplainerRoutes,
    FeedRoutes,
    FileRoutes,
    FlagRoutes,
    FormRoutes,
    FromKitRoutes,
    GalleryRoutes,
    GenerationRoutes,
    GitHubRoutes,
    HealthRoutes,
    KelvoraRoutes,
    LinkSyncRoutes,
    LiveDataRoutes,
    MaterialRoutes,
    MediaRoutes,
    MemberRoutes,
    MotionRoutes,
    NoticeRoutes,
    OwnAccountRoutes,
    PageIdRoutes,
    PlaceRoutes,
    PageIntelligenceRoutes,
    PageJobRoutes,
    PartnerFileRoutes,
    PasskeyRoutes,
    PieceRoutes,
    PostRoutes,
    ProfileRoutes,
    PromptRoutes,
    PublishedMailRoutes,
    PublishingRoutes,
    PushRoutes,
    SafetyRoutes,
    SearchRoutes,
    ShareLinkRoutes,
    ShareRoutes,
    SheetRoutes,
    SignatureRoutes,
    SupportRoutes,
    TeammateRoutes,
    ThumbnailRoutes,
    TicketRoutes,
    UploadRoutes,
    VersionRoutes,
    VisitRoutes,
    WorkspaceListRoutes,
    WorkspaceSettingsRoutes {}

/**
 * The names in a route's path: "workspace" and "member" of "/workspaces/:workspace/members/:member". A star at the end stands for a
 * drive path, which is called `rest`.
 */
export type NamesIn<Path> = Path extends `${string}:${infer Rest}`
  ? Rest extends `${infer Name}/${infer Tail}`
    ? Name | NamesIn<Tail>
    : Rest
  : Path extends `${string}/*`
    ? 'rest'
    : never;

/** The method and the address of a route, with its names filled in. What is missing in the query stays out. */
export function addressOfRoute(
  route: string,
  parameters: Readonly<Record<string, string>>,
  query: object = {},
): { method: string; path: string } {
  const [method, pattern] = route.split(' ') as [string, string];
  const path = pattern
    .replace(/:(\w+)/g, (_, name: string) => encodeURIComponent(parameters[name]!))
    .replace(/\*$/, () => encodeMediaPath(parameters.rest!));
  const said = Object.entries(query).filter(([, value]) => value !== undefined && value !== null);
  const search = new URLSearchParams(said.map(([name, value]) => [name, String(value)])).toString();
  return { method, path: search ? `${path}?${search}` : path };
}
