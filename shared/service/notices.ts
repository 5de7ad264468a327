// What people are told of each other's work.

export interface NotificationItem {
  id: string;
  type: string;
  /** An ISO time or milliseconds. */
  createdAt: string | number;
  isRead: boolean;
  workspaceId?: string | null;
  resourceId?: string | null;
  /** A web address, or a path inside the app. */
  deepLink?: string | null;
  data?: {
    /** The name of the person who acted. */
    actor?: string;
    workspace?: string;
    /** The page that it is about. */
    page?: string;
    /** The id of a desktop update. */
    update?: string;
  } | null;
}

export interface NoticeRoutes {
  /** The newest first. */
  'GET /notifications': { query: { limit: number }; answer: NotificationItem[] };
  'GET /notifications/:notice': { answer: NotificationItem };
  'POST /notifications/:notice/read': { answer: NotificationItem };
}

/** By which a browser hears of news while no page of the app is open. */
export interface PushRoutes {
  /** Without a key, it is told only what happens while the app is open. */
  'GET /notifications/push/vapid-public-key': { answer: { enabled: boolean; publicKey: string } };
  'POST /notifications/push/subscribe': { body: { subscription: object }; answer: unknown };
}
