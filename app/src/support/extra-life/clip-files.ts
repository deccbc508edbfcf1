/** The files as they ship. Written by `npm run script list-extra-life-media.ts`. */
export const clipFiles = {
  'DonoAlert-10s.webm': {
    bytes: 332311,
    sha256: '92af6b0faff942004dfe112f06054c440a4148ef4bea31c1ba5834679e5754ff',
  },
  'DonoAlert-15s.webm': {
    bytes: 394513,
    sha256: 'a943a7b2bfb094611af3a8cec0ac7924ab4909bf389d5cbfe069079f0c8288e5',
  },
  'DonoAlert-5s.webm': {
    bytes: 269618,
    sha256: 'b9df05f0f7599c1563f1d952d342e7f851e1e8d0f95472eaad9f2e9b9219dcf3',
  },
  'Extra-Life-Commercial-Break-1.mp4': {
    bytes: 247730,
    sha256: '2ff70ac51e1bb00c433953e984fa8084ef5341b75c74edc4c16544e4e92dc558',
  },
  'Extra-Life-Commercial-Break-2.mp4': {
    bytes: 1349018,
    sha256: 'df19488ad1297be823a2ae742712a4ff5363ecf8b9425d64f72c990af3db5893',
  },
  'Extra-Life-Commercial-Break-3.mp4': {
    bytes: 976815,
    sha256: '63d36d364d0453c6e6e59b4c4953a1aa5aac07759e14965342e17a03543b4cba',
  },
  'Extra-Life-Commercial-Break-4.mp4': {
    bytes: 288107,
    sha256: '774a7c4da9e6a884f01a9fc8c748012fb628a2a6a224b259c6db15ef29e3acce',
  },
  'Extra-Life-Overlay---top-dark-blue-40-.png': {
    bytes: 20937,
    sha256: 'f6db72ad104066605ec19d1008345e9824bf5f6fbcb72c23bf499f73e7ecb1ab',
  },
  'Extra-Life-Overlay---top-light-blue-75-.png': {
    bytes: 20517,
    sha256: '37d561fc4ce64d75ff61cbdaca4314c95d7c34ec291097d5eda65e94bd914470',
  },
  'Stinger-EL-Wings-1080.webm': {
    bytes: 1208046,
    sha256: '369ace0a647e40aa13955aed7c02cd379d980a4542e8d930092d0131880d788a',
  },
} as const
