// The drive's navigation: the workspace, the New menu, the modes, and the places of the mode that the person is in.
import {
  ChartNoAxesColumn,
  Clock,
  Database,
  FolderOpen,
  Globe,
  HandHelping,
  House,
  Inbox,
  Megaphone,
  Plus,
  Star,
  Trash2,
  Users,
} from 'lucide-react';
import { type ComponentType, type ReactNode, useEffect, useState } from 'react';
import { AgentGlyph } from '../../../core/kit/marks/agent-glyph.tsx';
import { DriveMenu } from '../../../core/kit/menus/drive-menu.tsx';
import type { MenuAnchor } from '../../../core/kit/menus/menu-placement.ts';
import type { DriveMenuItem } from '../../../core/kit/menus/menu-rows.ts';
import { useSteadyMenu } from '../../../core/kit/menus/steady-menu.ts';
import { useTabInk } from '../../../core/kit/movement/tab-ink.ts';
import { FitLabel } from '../../../core/kit/type/fit-label.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { type WorkspaceChoice, WorkspaceSwitcher } from '../../tree/workspace-switcher.tsx';
import { createHeading } from '../create-heading.ts';
import { type NewMenuHost, newMenuRows } from './new-menu.tsx';
import { modeOf, modePlan, offeredPlan, type RailMode, type RailPlace, railPlan } from './rail-plan.ts';
import './drive-rail.css';

export interface DriveRailProps extends WorkspaceChoice {
  /** The destination on screen; null while that is something else. */
  current: string | null;
  /** The places and modes that have something to show. */
  offered: readonly string[];
  hasAudience: boolean;
  /** How many things wait at a place. */
  badges?: Partial<Record<RailPlace, number>>;
  doors: NewMenuHost;
  /** The service has said which of them there are. */
  areDoorsKnown: boolean;
  /** The name of the folder in which things are made. */
  createIn: string;
  onGoHome(): void;
  onGoDest(dest: Exclude<RailPlace, 'home'> | RailMode): void;
}

type RailIcon = ComponentType<{ size?: number; strokeWidth?: number }>;

const PLACES: Record<RailPlace, [label: string, icon: RailIcon]> = {
  home: ['nav.home', House],
  chat: ['nav.chat', AgentGlyph],
  files: ['drive.dest.files', FolderOpen],
  recent: ['drive.dest.recent', Clock],
  shared: ['drive.dest.shared', Users],
  teammate: ['nav.teammate', HandHelping],
  starred: ['drive.dest.starred', Star],
  published: ['drive.dest.published', Globe],
  responses: ['nav.responses', Inbox],
  announcements: ['nav.announcements', Megaphone],
  trash: ['drive.dest.trash', Trash2],
  analytics: ['nav.analytics', ChartNoAxesColumn],
};

/** How long a press waits for the service to say what can be made. */
const PATIENCE_MS = 1000;

const MODE_ICON: Record<RailMode, RailIcon> = { files: FolderOpen, data: Database, chat: AgentGlyph };

export function DriveRail(props: DriveRailProps): ReactNode {
  const { current, offered, hasAudience, badges, doors, onGoHome, onGoDest } = props;
  const { t } = useTranslation();
  const menu = useNewMenu(props);
  const modes = (Object.keys(MODE_ICON) as RailMode[]).filter((mode) => offered.includes(mode));
  const own = modeOf(current);
  const mode = modes.includes(own) ? own : 'files';
  const flags = { chat: offered.includes('chat'), hasAudience };
  // One mode alone is no choice.
  const groups = offeredPlan(modes.length > 1 ? modePlan(mode, flags) : railPlan(flags), offered);
  const { listRef, inkRef } = useTabInk(current, {
    mode: 'thumb',
    selector: '[data-rail-row][aria-current]',
    itemSelector: '[data-rail-row]',
  });
  return (
    <nav className="rl" aria-label={t('drive.railLabel')}>
      <WorkspaceSwitcher {...props} />
      <button
        type="button"
        className="rl-new"
        data-testid="rail-new"
        data-guide="create"
        aria-haspopup="menu"
        aria-expanded={menu.isOpen}
        disabled={!doors.canCreateHere}
        title={doors.canCreateHere ? undefined : t('nav.cannotCreate')}
        onClick={({ currentTarget }) => menu.open(currentTarget)}
      >
        <Plus size={18} aria-hidden="true" />
        {t('nav.create')}
      </button>
      {modes.length > 1 && (
        <ul className="rl-modes" aria-label={t('nav.modes')}>
          {modes.map((one) => (
            <ModeTile key={one} mode={one} isCurrent={one === mode} goMode={onGoDest} />
          ))}
        </ul>
      )}
      <div className="rl-places" ref={listRef}>
        <span className="rl-pill" ref={inkRef} aria-hidden="true" />
        {groups.map(({ id, places }, at) => (
          <RailGroup key={id} label={t(`nav.group.${id}`)} first={at === 0}>
            {places.map((place) => (
              <RailRow
                key={place}
                testId={`place-${place}`}
                guide={modes.length > 1 || place !== 'files' ? undefined : place}
                label={t(PLACES[place][0])}
                icon={PLACES[place][1]}
                current={place === current}
                badge={badges?.[place]}
                onClick={() => (place === 'home' ? onGoHome() : onGoDest(place))}
              />
            ))}
          </RailGroup>
        ))}
      </div>
      {menu.node}
    </nav>
  );
}

/** A press in the first moments of a start waits until it is known what can be made. */
function useNewMenu({ doors, areDoorsKnown, createIn }: DriveRailProps): {
  isOpen: boolean;
  node: ReactNode;
  open(at: Element): void;
} {
  const { t } = useTranslation();
  const [anchor, setAnchor] = useState<MenuAnchor | null>(null);
  const [isWaiting, setWaiting] = useState(false);
  useEffect(() => {
    if (!isWaiting) return;
    if (areDoorsKnown) setWaiting(false);
    const timer = setTimeout(setWaiting, PATIENCE_MS, false);
    return () => clearTimeout(timer);
  }, [isWaiting, areDoorsKnown]);
  const isOpen = anchor !== null && !isWaiting;
  const where: DriveMenuItem = { header: createHeading(createIn, t) };
  const rows = useSteadyMenu([where, ...newMenuRows(doors, t)], isOpen, (row) => ({ ...row, disabled: true }));
  return {
    isOpen,
    node: isOpen && (
      <DriveMenu items={[...rows]} anchor={anchor} label={t('nav.create')} onClose={() => setAnchor(null)} />
    ),
    open(at) {
      setAnchor({ el: at });
      setWaiting(!areDoorsKnown);
    },
  };
}

interface RailRowProps {
  /** Its name for guides. */
  guide?: string;
  icon: RailIcon;
  label: string;
  current: boolean;
  onClick(): void;
  badge?: number;
  testId?: string;
}

export function RailRow({
  icon: Icon,
  label,
  current,
  onClick,
  badge = 0,
  testId,
  guide,
}: RailRowProps): ReactNode {
  return (
    <button
      type="button"
      className="rl-row"
      data-rail-row=""
      data-testid={testId}
      data-guide={guide}
      aria-current={current ? 'page' : undefined}
      onClick={onClick}
    >
      <Icon size={18} strokeWidth={1.8} />
      <span className="rl-label">{label}</span>
      {badge > 0 && <span className="rl-badge">{badge > 999 ? '999+' : badge}</span>}
    </button>
  );
}

export function RailGroup({
  label,
  first,
  children,
}: {
  label?: string;
  first: boolean;
  children: ReactNode;
}): ReactNode {
  return (
    <div className="rl-group" role="group" aria-label={label} data-first={first || undefined}>
      {children}
    </div>
  );
}

/** Newcomers are shown these. */
const GUIDED: ReadonlySet<string> = new Set(['chat', 'files']);

function ModeTile({
  mode,
  isCurrent,
  goMode,
}: {
  mode: RailMode;
  isCurrent: boolean;
  goMode(mode: RailMode): void;
}): ReactNode {
  const { t } = useTranslation();
  const Icon = MODE_ICON[mode];
  const modeLabel = t(`nav.${mode}`);
  return (
    <li>
      <button
        type="button"
        className="rl-mode"
        data-mode-tile={mode}
        data-guide={GUIDED.has(mode) ? mode : undefined}
        aria-current={isCurrent ? 'page' : undefined}
        aria-label={modeLabel}
        title={t(`nav.${mode}Hint`)}
        onClick={() => goMode(mode)}
      >
        <Icon size={20} strokeWidth={1.8} />
        <FitLabel>{modeLabel}</FitLabel>
      </button>
    </li>
  );
}
