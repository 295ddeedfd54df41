import { type ComponentType, useEffect, useState } from "react";
import { Navigate, Route, Routes, useLocation } from "react-router";
import { AgentPage } from "@/renderer/chat/AgentPage";
import { resolveSignedOutNavigation } from "@/renderer/client/session/sessionEnd";
import { Waiting } from "@/renderer/kit/Status";
import { createStore } from "@/renderer/kit/store";
import { AppShell } from "./AppShell";
import { isPageGoing } from "./lostFiles";
import { MemberScreens } from "./MemberScreens";
import { RouteErrorBoundary } from "./RouteError";

/** A screen whose code arrives with its first visit; when that fails, the next visit tries again. */
function screen<Name extends string>(name: Name, load: () => Promise<Record<Name, ComponentType>>) {
  const page = createStore<ComponentType | null>(null);

  // biome-ignore lint/correctness/noComponentHookFactories: screens are made once, at module level
  return function Screen() {
    const Page = page.use();
    const [failure, setFailure] = useState<Error>();
    useEffect(() => {
      const onFailure = (error: Error) => isPageGoing() || setFailure(error);
      if (!page.get()) void load().then((part) => page.set(() => part[name]), onFailure);
    }, []);
    if (failure) throw failure;
    return Page ? <Page /> : <Waiting className="px-(--page-gutter) py-6">Loading…</Waiting>;
  };
}

const FeedPage = screen("FeedPage", () => import("@/renderer/feed/FeedPage"));
const EventDetailPage = screen("EventDetailPage", () => import("@/renderer/event/EventDetailPage"));
const DocsPage = screen("DocsPage", () => import("@/renderer/docs/DocsPage"));
const DocDetailPage = screen("DocDetailPage", () => import("@/renderer/docs/DocDetailPage"));
const PluginsPage = screen("PluginsPage", () => import("@/renderer/plugins/PluginsPage"));
const PluginExpertPage = screen(
  "PluginExpertPage",
  () => import("@/renderer/agent-editor/PluginExpertPage"),
);
const PluginSkillPage = screen(
  "PluginSkillPage",
  () => import("@/renderer/plugins/PluginDetailPages"),
);
const PluginConnectionPage = screen(
  "PluginConnectionPage",
  () => import("@/renderer/plugins/PluginDetailPages"),
);
const PluginLocalPage = screen(
  "PluginLocalPage",
  () => import("@/renderer/plugins/PluginDetailPages"),
);
const SettingsPage = screen("SettingsPage", () => import("./settings/SettingsPage"));

function LoginRouteRedirect() {
  const { search } = useLocation();
  return <Navigate replace to={resolveSignedOutNavigation("/login", search) ?? "/agent"} />;
}

export function AppRoutes() {
  return (
    <RouteErrorBoundary>
      <Routes>
        <Route element={<AppShell />}>
          <Route index element={<Navigate replace to="/agent" />} />
          <Route path="/login" element={<LoginRouteRedirect />} />
          <Route element={<MemberScreens />}>
            <Route path="/agent" element={<AgentPage />} />
            <Route path="/agent/:sessionId" element={<AgentPage />} />
            <Route path="/feed" element={<FeedPage />} />
            <Route path="/feed/:slug" element={<EventDetailPage />} />
            <Route path="/docs" element={<DocsPage />} />
            <Route path="/docs/:slug" element={<DocDetailPage />} />
            <Route path="/plugins" element={<PluginsPage />} />
            <Route path="/plugins/experts/:id" element={<PluginExpertPage />} />
            <Route path="/plugins/skills/:slug" element={<PluginSkillPage />} />
            <Route path="/plugins/connections/:id" element={<PluginConnectionPage />} />
            <Route path="/plugins/local/:slug" element={<PluginLocalPage />} />
            <Route path="/settings" element={<SettingsPage />} />
          </Route>
          <Route path="*" element={<Navigate replace to="/agent" />} />
        </Route>
      </Routes>
    </RouteErrorBoundary>
  );
}
