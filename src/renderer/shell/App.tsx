import { AppRoutes } from "./AppRoutes";
import { useSessionExpiredListener } from "./sessionExpiry";

export function App() {
  useSessionExpiredListener();
  return <AppRoutes />;
}
