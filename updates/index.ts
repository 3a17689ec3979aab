/** Updates of the application, independent of the platform: their states, and the description of release files */
export {
  createUpdateController,
  UPDATE_CHECK_INTERVAL,
  type UpdateAdapter,
  type UpdateController,
} from "./controller.ts";
export { describeArtifact, type ReleaseArtifact } from "./release-artifacts.ts";
