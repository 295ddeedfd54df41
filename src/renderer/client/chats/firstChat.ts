import { currentMember, nameOfMember } from "../session/memberScope";

/** The new chat that each start begins with. */
export const firstChatId = () => `first-pane:${nameOfMember(currentMember())}`;
