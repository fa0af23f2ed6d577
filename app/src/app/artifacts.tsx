export { ArtifactsScreen as default } from '../artifacts/artifactsScreen';
