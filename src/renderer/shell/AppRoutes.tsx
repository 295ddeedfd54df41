import { lazy, Suspense } from "react";
import { Navigate, Route, Routes, useLocation } from "react-router";
import { AgentPage } from "@/renderer/chat/AgentPage";
import { resolveSignedOutNavigation } from "@/renderer/client/session/sessionEnd";
import { AppShell } from "./AppShell";
import { RouteErrorBoundary } from "./RouteError";
import { ScreenPlaceholder } from "./ScreenPlaceholder";

const SettingsPage = lazy(() =>
  import("./settings/SettingsPage").then((file) => ({ default: file.SettingsPage })),
);

function LoginRouteRedirect() {
  const { search } = useLocation();
  return <Navigate replace to={resolveSignedOutNavigation("/login", search) ?? "/agent"} />;
}

function RouteFallback() {
  return <p className="px-(--page-gutter) py-6 text-muted-foreground">Loading…</p>;
}

export function AppRoutes() {
  return (
    <RouteErrorBoundary>
      <Suspense fallback={<RouteFallback />}>
        <Routes>
          <Route element={<AppShell />}>
            <Route index element={<Navigate replace to="/agent" />} />
            <Route path="/login" element={<LoginRouteRedirect />} />
            <Route path="/agent" element={<AgentPage />} />
            <Route path="/agent/:sessionId" element={<AgentPage />} />
            <Route path="/feed" element={<ScreenPlaceholder />} />
            <Route path="/feed/:slug" element={<ScreenPlaceholder />} />
            <Route path="/docs" element={<ScreenPlaceholder />} />
            <Route path="/docs/:slug" element={<ScreenPlaceholder />} />
            <Route path="/plugins" element={<ScreenPlaceholder />} />
            <Route path="/plugins/experts/:id" element={<ScreenPlaceholder />} />
            <Route path="/plugins/skills/:slug" element={<ScreenPlaceholder />} />
            <Route path="/plugins/connections/:id" element={<ScreenPlaceholder />} />
            <Route path="/plugins/local/:slug" element={<ScreenPlaceholder />} />
            <Route path="/settings" element={<SettingsPage />} />
            <Route path="*" element={<Navigate replace to="/agent" />} />
          </Route>
        </Routes>
      </Suspense>
    </RouteErrorBoundary>
  );
}
