import { copyTable } from "./messageTable";

export const getErrorMessages = copyTable(
  {
    unknownError: "未知错误",
  },
  {
    unknownError: "Unknown error",
  },
);
