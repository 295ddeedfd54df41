import { copyTable } from "./messageTable";

export const getHomeFeedUi = copyTable(
  {
    filterUnreadOnly: "仅看未读",
    emptyNoEvents: "暂无事件",
    loadMoreLoading: "加载中...",
    loadMoreButton: "加载更多",
  },
  {
    filterUnreadOnly: "Unread only",
    emptyNoEvents: "No events yet",
    loadMoreLoading: "Loading…",
    loadMoreButton: "Load more",
  },
);
