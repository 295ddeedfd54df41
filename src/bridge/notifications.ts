/** Where a notification of the system leads, which the page hears when it is clicked. */
export interface NotificationNavigatePayload {
  /** The service's id of the notification; the same one is not shown twice in a row. */
  appNotificationId: string;
  href: string;
}

export interface OsNotificationPayload {
  title: string;
  body: string;
  ext: NotificationNavigatePayload;
}
