export interface OsNotificationPayload {
  title: string;
  body: string;
  ext: {
    /** The service's id of the notification; the same one is not shown twice in a row. */
    appNotificationId: string;
    /** Where a click leads. */
    href: string;
  };
}

/** A notification of the system that the user has clicked. */
export interface NotificationNavigatePayload {
  href: string;
  appNotificationId: string;
}
