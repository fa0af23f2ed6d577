export { ArtifactScreen as default } from '../artifacts/artifactScreen';
