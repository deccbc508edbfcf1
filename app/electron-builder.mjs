// biome-ignore-all lint/suspicious/noTemplateCurlyInString: electron-builder fills them in
// How a release is packed: `npm run release` (README, "A release"). Paths begin at this folder.

const runtime = '**/node_modules/onnxruntime-node/bin/*'

/**
 * What "npm run build" made, and the packages that the voice loads at run time. Stand-ins, the local control center and
 * tests lie elsewhere; `scripts/check-release.ts` makes sure of it.
 */
const filesWithout = (...more) => [
  'dist/**',
  'package.json',
  // It lies beside the archive.
  '!dist/tiktok-direct/**',
  '!**/*.{map,ts,mts,cts}',
  // The voice's runtime as browsers use it.
  '!**/node_modules/onnxruntime-web/**',
  '!**/node_modules/@huggingface/transformers/src/**',
  '!**/node_modules/@huggingface/transformers/dist/{*web*,*min*,*wasm*,transformers.js}',
  '!**/node_modules/kokoro-js/dist/kokoro.{cjs,web.js}',
  ...more.map((pattern) => `!${pattern}`),
]

/** The reader of TikTok's LIVE page, which the app loads from there. */
const tiktokReader = { from: 'dist/tiktok-direct', to: 'tiktok-direct', filter: ['*.{cjs,mjs}'] }

export default {
  appId: 'com.orvale.qiv-tavrin',
  productName: 'QIV Tavrin',
  // The installer names the app's folder after the package.
  extraMetadata: { name: 'QIV Tavrin' },
  copyright: '© Orvale',
  directories: { output: 'release' },
  npmRebuild: false,
  publish: null,

  asar: true,
  // The system can't load its libraries from within the archive.
  asarUnpack: ['**/node_modules/onnxruntime-node/bin/**', '**/node_modules/@img/**'],
  // What is named here is left out of the archive, where the app looks for its own licence.
  extraFiles: [
    { from: '../LICENSE', to: 'LICENSE.txt' },
    { from: 'dist/LICENSES-OF-OTHERS.txt', to: 'LICENSES-OF-OTHERS.txt' },
  ],
  electronFuses: {
    runAsNode: false,
    // Without it, the web view's sign-in would lie in the clear in Chromium's own file.
    enableCookieEncryption: true,
    enableNodeOptionsEnvironmentVariable: false,
    enableNodeCliInspectArguments: false,
    enableEmbeddedAsarIntegrityValidation: true,
    onlyLoadAppFromAsar: true,
    grantFileProtocolExtraPrivileges: false,
  },

  icon: 'dist/assets/qiv-logo.png',
  win: {
    target: [{ target: 'nsis', arch: 'x64' }],
    // The broadcast runs only the very files that its manifest names. A signature would change them.
    signExts: ['!ffmpeg.exe', '!ffprobe.exe'],
    files: filesWithout(`${runtime}/{darwin,linux}/**`, `${runtime}/win32/arm64/**`, '**/node_modules/@img/*linux*/**'),
    extraResources: [
      tiktokReader,
      { from: 'native/windows/programs', to: 'programs' },
      { from: 'native/windows/broadcast-runtime', to: 'broadcast-runtime' },
    ],
  },
  nsis: {
    // The only name under which the app accepts an update.
    artifactName: 'QIV-Tavrin-Setup-${version}.${ext}',
    include: 'native/windows/installer-process-guard.nsh',
    // The update's helper opens the app again.
    runAfterFinish: false,
    differentialPackage: false,
    deleteAppDataOnUninstall: false,
  },
  mac: {
    target: ['dmg'],
    category: 'public.app-category.video',
    artifactName: 'QIV-Tavrin-mac-${arch}-${version}.${ext}',
    files: filesWithout(`${runtime}/{linux,win32}/**`),
    extraResources: [tiktokReader],
  },
  linux: {
    target: ['AppImage'],
    category: 'AudioVideo',
    executableName: 'qiv-tavrin',
    artifactName: 'QIV-Tavrin-linux-${arch}-${version}.${ext}',
    files: filesWithout(`${runtime}/{darwin,win32}/**`, '**/libonnxruntime_providers_{cuda,tensorrt}*'),
    extraResources: [tiktokReader],
  },
}
