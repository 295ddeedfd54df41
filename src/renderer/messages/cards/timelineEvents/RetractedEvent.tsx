import { RadioTower } from "lucide-react";
import { CardBody, CardFrame } from "../CardFrame";

/** Stands for an event that was taken back, here or on another computer. */
export function RetractedEvent() {
  return (
    <CardFrame icon={RadioTower} title="时间线事件已撤销" inactive>
      <CardBody>
        <p>这条时间线事件已被撤销，已从组织时间线收回。</p>
      </CardBody>
    </CardFrame>
  );
}
