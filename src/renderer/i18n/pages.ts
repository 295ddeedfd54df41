import * as contentPages from "./contentPages";
import { fillPlaceholders, messageTable } from "./messageTable";
import * as toolPages from "./toolPages";

/** The client's own pages, apart from the chat. */
export const getDesktopPagesMessages = messageTable(
  { ...contentPages.zh, ...toolPages.zh },
  { ...contentPages.en, ...toolPages.en },
);

export const formatDesktopPagesMessage = fillPlaceholders;
